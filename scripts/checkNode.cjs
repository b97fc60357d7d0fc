// Runs before everything else, so it must also work in versions of Node without modern syntax.
var needed = require('../package.json').engines.node
var version = process.versions.node.split('.').map(Number)

var isNewEnough = needed.split(' || ').some((range) => {
  var least = range.replace(/^\D+/, '').split('.').map(Number)
  if (version[0] === least[0]) return version[1] >= least[1]
  return range.charAt(0) === '>' && version[0] > least[0]
})

if (!isNewEnough) {
  console.error('This needs Node 20.19, 22.12 or newer. It runs on', process.version)
  process.exit(1)
}
