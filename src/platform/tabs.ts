import type { Tabs } from './contract'

// A phone runs the app only once.
export const tabs: Tabs = {
  alone: (_name, step) => step(),
  tell: () => {},
  onTold: () => () => {},
}
