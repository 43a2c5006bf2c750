import { createApp } from './app'

/** Starts the server on the loopback address unless HOST names another, and tells where it is. */
export async function startServer(webDir?: string) {
  const port = Number(process.env.PORT) || 8080
  const host = process.env.HOST || '127.0.0.1'
  const { app } = await createApp({
    webDir,
    say: (line) => console.log(line),
    run: `-${Date.now().toString(36)}`,
  })
  try {
    await app.listen({ port, host })
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
    console.error(`Port ${port} is taken. Try another, such as PORT=${port + 1} npm start`)
    process.exit(1)
  }
  console.log(`岚禾 is at http://${host === '0.0.0.0' ? '127.0.0.1' : host}:${port}`)
}

if (process.argv[1]?.endsWith('server/main.ts')) void startServer(process.env.WEB_DIR)
