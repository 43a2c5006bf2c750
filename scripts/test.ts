import { spawn, spawnSync } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { buildWeb, exportEnv } from './build'
import { findChromium } from './chromium'

// All checks of the project, as one command. The last line counts tests and checks alike.

const RESULTS = 'test-results'

interface Count {
  passed: number
  failed: number
}

function run(command: string, args: string[], env = process.env): Promise<{ ok: boolean; output: string }> {
  return new Promise((settle) => {
    const child = spawn(command, args, { env, stdio: ['ignore', 'pipe', 'pipe'] })
    let output = ''
    const keep = (part: Buffer) => {
      output += part
    }
    child.stdout.on('data', keep)
    child.stderr.on('data', keep)
    child.on('close', (code) => settle({ ok: code === 0, output }))
  })
}

async function check(name: string, command: string, args: string[], env?: NodeJS.ProcessEnv): Promise<Count> {
  const { ok, output } = await run(command, args, env)
  console.log(ok ? `✓ ${name}` : `✗ ${name}\n${output}`)
  return { passed: Number(ok), failed: Number(!ok) }
}

/** A run that broke off leaves no report. */
function report(file: string) {
  try {
    return JSON.parse(readFileSync(`${RESULTS}/${file}`, 'utf8'))
  } catch {
    return {}
  }
}

/** Both test runners write the same kind of report. */
async function tests(name: string, file: string, args: string[]): Promise<Count> {
  const { ok, output } = await run('npx', [...args, `--outputFile=${RESULTS}/${file}`])
  if (!ok) console.log(output)
  const { numPassedTests: passed = 0, numTotalTests: total = 0 } = report(file)
  console.log(`${ok ? '✓' : '✗'} ${name}: ${passed} of ${total}`)
  return { passed, failed: Math.max(total - passed, ok ? 0 : 1) }
}

async function journeys(): Promise<Count> {
  if (!ensureBrowser()) return { passed: 0, failed: 1 }
  try {
    buildWeb()
  } catch (error) {
    console.log(`✗ journeys: ${error instanceof Error ? error.message : error}`)
    return { passed: 0, failed: 1 }
  }
  const { ok, output } = await run('npx', ['playwright', 'test'])
  if (!ok) console.log(output)
  const { expected = 0, unexpected = 0, flaky = 0 } = report('e2e.json').stats ?? {}
  console.log(`${ok ? '✓' : '✗'} journeys: ${expected + flaky} of ${expected + flaky + unexpected}`)
  return { passed: expected + flaky, failed: Math.max(unexpected, ok ? 0 : 1) }
}

/** The journeys need a browser; Debian's package is installed when this user may do so. */
function ensureBrowser(): boolean {
  if (findChromium()) return true
  if (process.getuid?.() === 0) {
    console.log('No Chromium here: installing the Debian package…')
    spawnSync('sh', [
      '-c',
      'apt-get update && DEBIAN_FRONTEND=noninteractive apt-get install -y chromium fonts-noto-cjk fonts-noto-color-emoji',
    ])
  }
  if (findChromium()) return true
  console.log('✗ journeys: no Chromium; install it (Debian: apt-get install chromium) or set CHROMIUM to its path')
  return false
}

async function all(): Promise<Count[]> {
  rmSync(RESULTS, { recursive: true, force: true })
  mkdirSync(RESULTS, { recursive: true })
  const quick = await Promise.all([
    check('format and lint', 'npx', ['biome', 'ci', '--colors=off', '.']),
    check('types for the phone', 'npx', ['tsc', '--noEmit', '-p', 'tsconfig.phone.json']),
    check('types of the server, tools and tests', 'npx', ['tsc', '--noEmit']),
    check('types for the browser', 'npx', ['tsc', '--noEmit', '-p', 'tsconfig.web.json']),
    tests('unit tests', 'unit.json', ['vitest', 'run', '--reporter=dot', '--reporter=json']),
  ])
  const bundles = await check(
    'bundles for Android and iPhone',
    'npx',
    ['expo', 'export', '--platform', 'android', '--platform', 'ios', '--output-dir', `${RESULTS}/phones`],
    exportEnv,
  )
  const phones = await tests('both phone builds, mounted', 'phone.json', ['jest', '--json'])
  return [...quick, bundles, phones, await journeys()]
}

void all().then((counts) => {
  const sum = (key: keyof Count) => counts.reduce((total, count) => total + count[key], 0)
  console.log(`${sum('passed')} passed, ${sum('failed')} failed`)
  process.exitCode = sum('failed') ? 1 : 0
})
