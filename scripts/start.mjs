import { connect } from 'node:net'
import { installPackages } from './install.mjs'

const port = Number(process.env.PORT || 5173)

// Asked first, since a second Vite would spoil the prepared packages of the one that runs.
const isTaken = await new Promise((answer) => {
  connect(port, 'localhost')
    .once('connect', () => answer(true))
    .once('error', () => answer(false))
})
if (isTaken) {
  console.error(
    `Port ${port} is in use. If the app runs already, open http://localhost:${port}; otherwise choose another one: PORT=${port + 1} npm start`,
  )
  process.exit(1)
}

installPackages()
const { createServer } = await import('vite')
const server = await createServer({ server: { port, strictPort: true } })
await server.listen()
console.log(`\n  http://localhost:${port}   demo account: demo, password: demo\n`)
