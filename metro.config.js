const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)

// A module runs when it is first used, not when the app starts.
config.transformer.getTransformOptions = async () => ({
  transform: { experimentalImportSupport: true, inlineRequires: true },
})

// As \u escapes, Chinese words would take twice the room.
config.transformer.minifierConfig.output.ascii_only = false

// The fonts' licences go wherever the fonts go.
config.resolver.assetExts.push('txt')

// In a browser every `import()` goes through our own loader, which says why.
config.resolver.resolveRequest = (context, name, platform) =>
  platform === 'web' && context.originModulePath.endsWith('async-require-module.js')
    ? { type: 'sourceFile', filePath: require.resolve('./src/platform/lateCode.web.ts') }
    : context.resolveRequest(context, name, platform)

module.exports = config
