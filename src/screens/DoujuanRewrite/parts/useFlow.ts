import { useFocusEffect } from '@react-navigation/native'
import { useEffect, useState } from 'react'

/** A flow for as long as its screen is there. Coming back it asks anew: the history may have rolled back meanwhile. */
export function useFlow<Flow extends { open(): () => void; refresh(): void }>(create: () => Flow): Flow {
  const [flow] = useState(create)
  useEffect(flow.open, [])
  useFocusEffect(flow.refresh)
  return flow
}
