const expo = require('jest-expo/jest-preset')

// The app's modules run as on a phone; servers and the backend run in plain Node.
const withCompiler = Object.fromEntries(
  Object.entries(expo.transform).map(([pattern, transformer]) =>
    Array.isArray(transformer) && transformer[0] === 'babel-jest'
      ? [
          pattern,
          [
            'babel-jest',
            {
              ...transformer[1],
              caller: { ...transformer[1]?.caller, supportsReactCompiler: true },
              // Jest's modules know only require.
              plugins: ['@babel/plugin-transform-dynamic-import'],
            },
          ],
        ]
      : [pattern, transformer],
  ),
)

module.exports = {
  // A backend starts in a second, but many start at once on a small machine.
  testTimeout: 30_000,
  projects: [
    {
      ...expo,
      displayName: 'app',
      transform: withCompiler,
      setupFiles: [...expo.setupFiles, '<rootDir>/tests/appSetup.js'],
      testMatch: ['<rootDir>/src/**/*.test.{ts,tsx}'],
      moduleNameMapper: { ...expo.moduleNameMapper, '^#/(.*)$': '<rootDir>/src/$1' },
    },
    {
      displayName: 'backend',
      testEnvironment: 'node',
      testMatch: [
        '<rootDir>/{local,web,supabase,faces,scripts}/**/*.test.ts',
        '<rootDir>/tests/backend/**/*.test.ts',
      ],
      transform: { '\\.[jt]sx?$': '<rootDir>/tests/transform.js' },
      transformIgnorePatterns: ['/node_modules/(?!(jose|@hono|hono)/)'],
      moduleNameMapper: { '^#/(.*)$': '<rootDir>/src/$1' },
    },
    {
      displayName: 'journeys',
      testEnvironment: 'node',
      testMatch: ['<rootDir>/tests/journeys/**/*.test.ts'],
      transform: { '\\.[jt]sx?$': '<rootDir>/tests/transform.js' },
      transformIgnorePatterns: ['/node_modules/(?!(jose|@hono|hono)/)'],
    },
  ],
}
