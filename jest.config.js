// The Android build, mounted in Node: see e2e/phone. Unit tests are vitest's, browser journeys Playwright's.
const preset = require('jest-expo/android/jest-preset')

const SCRIPTS = '\\.[jt]sx?$'

module.exports = {
  preset: 'jest-expo/android',
  roots: ['<rootDir>/e2e/phone'],
  testMatch: ['**/*.phone.tsx'],
  testEnvironment: '<rootDir>/e2e/phone/environment.js',
  setupFilesAfterEnv: ['<rootDir>/e2e/phone/native/install.ts'],
  testTimeout: 120_000,
  // The app's clocks and feeds never end by themselves.
  forceExit: true,
  moduleNameMapper: { '^@/(.*)$': '<rootDir>/src/$1' },
  transform: {
    '\\.(jpg|png|webp|mp3|wav|mp4|ttf|txt)$': '<rootDir>/e2e/phone/assets.js',
    [SCRIPTS]: [
      'babel-jest',
      // Node can't `import()` inside the sandbox, and every screen is loaded that way.
      { ...preset.transform[SCRIPTS][1], presets: ['babel-preset-expo'], plugins: ['dynamic-import-node'] },
    ],
  },
}
