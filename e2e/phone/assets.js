const { createHash } = require('node:crypto')

/** As on a phone, a picture or a sound is a number of its own. */
exports.process = (_content, path) => ({
  code: `module.exports = ${createHash('sha1').update(path).digest().readUInt32BE()}`,
})
