import { Component, type ReactNode } from 'react'

interface Props {
  children: ReactNode
  /** Drawn in place of what threw; nothing when absent. `again` draws the children anew. */
  instead?: (again: () => void) => ReactNode
}

/** What throws in here while it is drawn harms nothing around it. */
export class Contained extends Component<Props, { broken: boolean }> {
  override state = { broken: false }

  static getDerivedStateFromError = () => ({ broken: true })

  override render() {
    const { children, instead } = this.props
    return this.state.broken ? instead?.(() => this.setState({ broken: false })) : children
  }
}
