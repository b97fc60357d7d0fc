import { connect } from 'node:net'
import { installPackages } from './install.mjs'
import { exitWithError } from './system.mjs'

const port = Number(process.env.PORT || 5173)
if (!Number.isInteger(port) || port < 1 || port > 65_535)
  exitWithError(`PORT is ${process.env.PORT}: it takes a number from 1 to 65535.`)

// Check this first, as a second Vite would break the prepared packages of the running one.
const isTaken = await new Promise((answer) => {
  connect(port, 'localhost')
    .once('connect', () => answer(true))
    .once('error', () => answer(false))
})
if (isTaken)
  exitWithError(
    `Port ${port} is in use. If the app runs already, open http://localhost:${port}; otherwise choose another one: PORT=${port + 1} npm start`,
  )

installPackages()
const { createServer } = await import('vite')
const server = await createServer({ server: { port, strictPort: true } })
await server.listen()
console.log(`\n  http://localhost:${port}   demo account: demo, password: demo\n`)
