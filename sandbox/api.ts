import './account.ts'
import './checkin.ts'
import './versions.ts'

export { api } from './core.ts'
