import g000 from '../../../assets/doujuan-voice-girl/g000.mp3'
import g001 from '../../../assets/doujuan-voice-girl/g001.mp3'
import g002 from '../../../assets/doujuan-voice-girl/g002.mp3'
import g003 from '../../../assets/doujuan-voice-girl/g003.mp3'
import g004 from '../../../assets/doujuan-voice-girl/g004.mp3'
import g005 from '../../../assets/doujuan-voice-girl/g005.mp3'
import g006 from '../../../assets/doujuan-voice-girl/g006.mp3'
import g007 from '../../../assets/doujuan-voice-girl/g007.mp3'
import g008 from '../../../assets/doujuan-voice-girl/g008.mp3'
import g009 from '../../../assets/doujuan-voice-girl/g009.mp3'
import g010 from '../../../assets/doujuan-voice-girl/g010.mp3'
import g011 from '../../../assets/doujuan-voice-girl/g011.mp3'
import g012 from '../../../assets/doujuan-voice-girl/g012.mp3'
import g013 from '../../../assets/doujuan-voice-girl/g013.mp3'
import g014 from '../../../assets/doujuan-voice-girl/g014.mp3'
import g015 from '../../../assets/doujuan-voice-girl/g015.mp3'
import g016 from '../../../assets/doujuan-voice-girl/g016.mp3'
import g017 from '../../../assets/doujuan-voice-girl/g017.mp3'
import g018 from '../../../assets/doujuan-voice-girl/g018.mp3'
import g019 from '../../../assets/doujuan-voice-girl/g019.mp3'
import g020 from '../../../assets/doujuan-voice-girl/g020.mp3'
import g021 from '../../../assets/doujuan-voice-girl/g021.mp3'
import g022 from '../../../assets/doujuan-voice-girl/g022.mp3'
import g023 from '../../../assets/doujuan-voice-girl/g023.mp3'
import g024 from '../../../assets/doujuan-voice-girl/g024.mp3'
import g025 from '../../../assets/doujuan-voice-girl/g025.mp3'
import g026 from '../../../assets/doujuan-voice-girl/g026.mp3'
import g027 from '../../../assets/doujuan-voice-girl/g027.mp3'
import g028 from '../../../assets/doujuan-voice-girl/g028.mp3'
import g029 from '../../../assets/doujuan-voice-girl/g029.mp3'
import g030 from '../../../assets/doujuan-voice-girl/g030.mp3'
import g031 from '../../../assets/doujuan-voice-girl/g031.mp3'
import g032 from '../../../assets/doujuan-voice-girl/g032.mp3'
import g033 from '../../../assets/doujuan-voice-girl/g033.mp3'
import g034 from '../../../assets/doujuan-voice-girl/g034.mp3'
import g035 from '../../../assets/doujuan-voice-girl/g035.mp3'
import g036 from '../../../assets/doujuan-voice-girl/g036.mp3'
import g037 from '../../../assets/doujuan-voice-girl/g037.mp3'
import g038 from '../../../assets/doujuan-voice-girl/g038.mp3'
import g039 from '../../../assets/doujuan-voice-girl/g039.mp3'
import g040 from '../../../assets/doujuan-voice-girl/g040.mp3'
import g041 from '../../../assets/doujuan-voice-girl/g041.mp3'
import g042 from '../../../assets/doujuan-voice-girl/g042.mp3'
import g043 from '../../../assets/doujuan-voice-girl/g043.mp3'
import lines from '../../../assets/doujuan-voice-girl/lines.json'

// In the order of the lines. Each is named here because the bundler ships only what a module imports.
const clips = [
  g000,
  g001,
  g002,
  g003,
  g004,
  g005,
  g006,
  g007,
  g008,
  g009,
  g010,
  g011,
  g012,
  g013,
  g014,
  g015,
  g016,
  g017,
  g018,
  g019,
  g020,
  g021,
  g022,
  g023,
  g024,
  g025,
  g026,
  g027,
  g028,
  g029,
  g030,
  g031,
  g032,
  g033,
  g034,
  g035,
  g036,
  g037,
  g038,
  g039,
  g040,
  g041,
  g042,
  g043,
]

/**
 * The mascot's most frequent lines, recorded: they sound at once and without the server. Looked up by the
 * whole text, exactly as it is about to be spoken.
 */
export const LOCAL_VOICE_GIRL: ReadonlyMap<string, number> = new Map(
  clips.map((clip, index) => [lines[index] ?? '', clip]),
)
