import { Image } from 'react-native'
import type { PrivatePictureProps } from './contract'

/** A picture that the server shows only to whom it belongs: its request carries headers. */
export const PrivatePicture = (props: PrivatePictureProps) => <Image {...props} fadeDuration={0} />
