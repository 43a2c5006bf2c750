import { startServer } from '../server/main'
import { buildWeb } from './build'

void startServer(buildWeb())
