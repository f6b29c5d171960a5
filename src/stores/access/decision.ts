export interface AccessDecision {
  allowed: boolean
}
