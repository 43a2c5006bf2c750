import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const SOURCES = [
  'index.ts',
  'App.tsx',
  'app.config.ts',
  'metro.config.js',
  'package-lock.json',
  'tsconfig.json',
  'public',
  'src',
  'assets',
]

export const exportEnv = { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', CI: '1' }

/** Changes when a file or a setting that the build reads does. */
function stampOfSources(): string {
  const hash = createHash('sha256')
  const walk = (path: string) => {
    const stat = statSync(path, { throwIfNoEntry: false })
    if (!stat) return
    if (stat.isDirectory()) for (const name of readdirSync(path).sort()) walk(join(path, name))
    else hash.update(`${path}:${stat.size}:${stat.mtimeMs}\n`)
  }
  for (const path of SOURCES) walk(path)
  for (const [name, value] of Object.entries(process.env))
    if (name.startsWith('EXPO_PUBLIC_')) hash.update(`${name}=${value}\n`)
  return hash.digest('hex')
}

export function exportWeb(dir: string, project = '.') {
  const run = spawnSync('npx', ['expo', 'export', '--platform', 'web', '--output-dir', dir], {
    cwd: project,
    env: exportEnv,
    encoding: 'utf8',
  })
  if (run.status !== 0) throw new Error(`web build failed\n${run.stdout}\n${run.stderr}`)
}

/** The first screen needs nothing of what later screens share: `src/platform/lateCode.web.ts` fetches it. */
function markSharedScriptLate(page: string) {
  writeFileSync(
    page,
    readFileSync(page, 'utf8').replace(/<script (?=src="[^"]*__common-)/, '<script type="text/late" '),
  )
}

/** Builds the browser app unless it is there and nothing has changed, and tells where it is. */
export function buildWeb(): string {
  const dir = process.env.WEB_DIR || 'dist'
  const stampFile = join(dir, '.stamp')
  const stamp = stampOfSources()
  if (existsSync(stampFile) && readFileSync(stampFile, 'utf8') === stamp) return dir
  console.log('Building the browser version, in about fifteen seconds…')
  exportWeb(dir)
  markSharedScriptLate(join(dir, 'index.html'))
  writeFileSync(stampFile, stamp)
  return dir
}

if (process.argv[1]?.endsWith('scripts/build.ts')) buildWeb()
