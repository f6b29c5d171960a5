import './account.ts'

export { api } from './core.ts'
