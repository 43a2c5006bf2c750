/** The one voice in which the companion speaks. Nothing that the user says switches it. */
export const doujuanVoice = () => 'girl'
