import { registerRootComponent } from 'expo'
import App from '../../App'

export const start = () => registerRootComponent(App)
