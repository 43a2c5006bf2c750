import { readdirSync } from 'node:fs'
import type { Figure } from './figure'

// Measures every `x.bench.ts` of this folder, one after another; `npm run bench -- start` only that one.

async function measureAll(only: string[]) {
  const names = readdirSync(__dirname)
    .filter((file) => file.endsWith('.bench.ts'))
    .map((file) => file.replace('.bench.ts', ''))
    .filter((name) => !only.length || only.includes(name))

  console.log('| what | measured | goal | |\n|---|---|---|---|')
  for (const name of names) {
    const { measure }: { measure(): Promise<Figure[]> | Figure[] } = require(`./${name}.bench`)
    for (const { what, value, goal, unit } of await measure()) {
      const met = value <= goal
      console.log(`| ${what} | ${Number(value.toFixed(2))} ${unit} | ${goal} ${unit} | ${met ? '✓' : '✗'} |`)
      if (!met) process.exitCode = 1
    }
  }
}

void measureAll(process.argv.slice(2))
