// Both phone builds, mounted in Node: see e2e/phone. Unit tests are vitest's, browser journeys Playwright's.

const SCRIPTS = '\\.[jt]sx?$'

function build(os, testMatch) {
  const preset = `jest-expo/${os}`
  return {
    preset,
    roots: ['<rootDir>/e2e/phone'],
    testMatch,
    testEnvironment: '<rootDir>/e2e/phone/environment.js',
    setupFilesAfterEnv: ['<rootDir>/e2e/phone/native/install.ts'],
    moduleNameMapper: { '^@/(.*)$': '<rootDir>/src/$1' },
    transform: {
      '\\.(jpg|png|webp|mp3|wav|mp4|ttf|txt)$': '<rootDir>/e2e/phone/assets.js',
      [SCRIPTS]: [
        'babel-jest',
        // Node can't `import()` inside the sandbox, and every screen is loaded that way.
        {
          ...require(`${preset}/jest-preset`).transform[SCRIPTS][1],
          presets: ['babel-preset-expo'],
          plugins: ['dynamic-import-node'],
        },
      ],
    },
  }
}

module.exports = {
  testTimeout: 120_000,
  // The app's clocks and feeds never end by themselves.
  forceExit: true,
  projects: [
    build('android', ['**/*.phone.tsx']),
    // The iPhone has its own tests for what is its own, and otherwise only opens every route.
    build('ios', ['**/*.iphone.tsx', '**/routes.phone.tsx']),
  ],
}
