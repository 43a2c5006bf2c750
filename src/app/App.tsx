import { Text } from 'react-native'

export function App() {
  return <Text>岚禾</Text>
}
