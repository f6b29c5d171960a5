import './account.ts'
import './checkin.ts'
import './files.ts'
import './invites.ts'
import './versions.ts'

export { api } from './core.ts'
