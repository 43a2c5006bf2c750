import { resolve } from 'node:path'
import { startServer } from '../server/main'
import { buildWeb } from './build'

void startServer(resolve(buildWeb()))
