export { Fragment as UnderStatusBar } from 'react'
