import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  resolve: {
    alias: {
      '@testing': fileURLToPath(new URL('./testing', import.meta.url)),
      '@': fileURLToPath(new URL('./src', import.meta.url)),
    },
    // Tests run on the browser's twins of the platform layer.
    extensions: ['.web.ts', '.web.tsx', '.ts', '.tsx', '.js', '.json'],
  },
  assetsInclude: ['**/*.mp3', '**/*.wav', '**/*.mp4', '**/*.webp', '**/*.jpg'],
  test: {
    include: ['src/**/*.test.ts', 'server/**/*.test.ts'],
    setupFiles: ['./testing/vitestSetup.ts'],
    // Whole modules are loaded anew inside some tests, beside three type checks on the same processors.
    testTimeout: 30_000,
  },
})
