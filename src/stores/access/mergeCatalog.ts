/*
 * Lays a catalogue of unknown shape from the server over the built-in one and returns the modules
 * ordered by their sort number. A sent entry must first match a built-in module, or it is dropped.
 * Fields that are absent or null fall back to the built-in value, and modules that weren't sent
 * are added unchanged.
 */
import {
  findCatalogModule,
  findCatalogPerm,
  isSensitivePerm,
  moduleCatalog,
  type ModuleCatalogEntry,
  type ModuleCode,
  type ModuleTier,
  type PermCatalogEntry,
} from './rights.ts'

type Sent = Record<string, unknown>
const records = (value: unknown): Sent[] =>
  Array.isArray(value) ? value.filter((item) => typeof item === 'object' && item !== null) : []

/** The server's names and permissions over the built-in ones: every module once. For display, never for decisions. */
export function mergeModuleCatalog(catalog: unknown): ModuleCatalogEntry[] {
  const merged = new Map<ModuleCode, ModuleCatalogEntry>()
  for (const sent of records(catalog)) {
    const known = findCatalogModule(String(sent.code ?? sent.moduleCode ?? ''))
    // Older names resolve to today's module, so service_fee followed by guest_fee is one module
    // sent twice: the first entry stays.
    if (known && !merged.has(known.code)) merged.set(known.code, mergeModule(sent, known))
  }
  const missing = moduleCatalog.filter(({ code }) => !merged.has(code))
  return [...merged.values(), ...missing].sort((a, b) => a.sort - b.sort)
}

function mergeModule(sent: Sent, known: ModuleCatalogEntry): ModuleCatalogEntry {
  // A list with at least one usable permission replaces the built-in list whole; otherwise the
  // built-in list stays.
  const perms = records(sent.perms).flatMap((perm) => mergePerm(perm, known.code) ?? [])
  return {
    code: known.code,
    name: String(sent.name ?? known.name),
    desc: String(sent.desc ?? known.desc),
    tier: (String(sent.tier ?? '').toUpperCase() || known.tier) as ModuleTier,
    tenantOnly: Boolean(sent.tenantOnly ?? known.tenantOnly),
    sort: Number(sent.sort ?? known.sort),
    perms: perms.length ? perms : known.perms,
  }
}

function mergePerm(sent: Sent, moduleCode: ModuleCode): PermCatalogEntry | undefined {
  const code = String(sent.code ?? sent.permCode ?? '').trim()
  if (!code) return undefined
  return {
    code,
    moduleCode,
    name: String(sent.name ?? findCatalogPerm(code)?.name ?? code),
    sensitive: Boolean(sent.sensitive ?? isSensitivePerm(code)),
  }
}
