import { useFocusEffect } from '@react-navigation/native'
import { useEffect, useState } from 'react'

/** A flow for as long as its screen is there. It reads anew when the user comes back, perhaps from a roll-back. */
export function useFlow<Flow extends { open(): () => void; refresh(): void }>(create: () => Flow): Flow {
  const [flow] = useState(create)
  useEffect(flow.open, [])
  useFocusEffect(flow.refresh)
  return flow
}
