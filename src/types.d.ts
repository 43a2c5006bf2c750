// Pictures, sounds and films are imported like modules; the bundler gives a number or an address.
declare module '*.webp' {
  const asset: number
  export default asset
}
declare module '*.jpg' {
  const asset: number
  export default asset
}
declare module '*.png' {
  const asset: number
  export default asset
}
declare module '*.mp3' {
  const asset: number
  export default asset
}
declare module '*.wav' {
  const asset: number
  export default asset
}
declare module '*.mp4' {
  const asset: number
  export default asset
}
declare module '*.ttf' {
  const asset: number
  export default asset
}
declare module '*.txt'
