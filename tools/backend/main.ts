/*
 * Runs the backend as a command-line program and prints its notices. The environment can override
 * the host and the port, which otherwise comes from the API address in the app's configuration.
 */
import 'app/polyfills'
import { Config } from 'app/core/Config'
import { demoDriver } from 'simulation/backend/seed'
import { listen } from './listen'

const { HOST = '127.0.0.1', PORT = new URL(Config.API_URL).port } = process.env

const { url, backend } = await listen({
  folder: 'node_modules/.cache/backend',
  host: HOST,
  port: Number(PORT),
  reset: process.argv.includes('--reset'),
})
backend.addListener('notice', notice => console.log('notice', JSON.stringify(notice)))
console.log(`The back-end answers at ${url}`)
console.log(`Log in as ${demoDriver.email} with the password ${demoDriver.password}`)
