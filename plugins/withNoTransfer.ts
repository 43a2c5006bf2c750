import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { AndroidConfig, type ConfigPlugin, withAndroidManifest, withDangerousMod } from 'expo/config-plugins'

const NAME = 'data_extraction_rules'

const DOMAINS = ['root', 'file', 'database', 'sharedpref', 'external']
const PLACES = [...DOMAINS, 'device_root', 'device_file', 'device_database', 'device_sharedpref']
const NOTHING = PLACES.map((place) => `    <exclude domain="${place}" path="."/>`).join('\n')

const RULES = `<?xml version="1.0" encoding="utf-8"?>
<data-extraction-rules>
  <cloud-backup>
${NOTHING}
  </cloud-backup>
  <device-transfer>
${NOTHING}
  </device-transfer>
</data-extraction-rules>
`

/**
 * Leaves the app's data out of the move to a new phone, which Android 12 makes in spite of `allowBackup: false`.
 * Reminders would be listed there and never ring, and two phones would write drafts under one name.
 */
const withNoTransfer: ConfigPlugin = (config) =>
  withDangerousMod(
    withAndroidManifest(config, (mod) => {
      const { $: application } = AndroidConfig.Manifest.getMainApplicationOrThrow(mod.modResults)
      application['android:dataExtractionRules'] = `@xml/${NAME}`
      return mod
    }),
    [
      'android',
      async (mod) => {
        const folder = join(mod.modRequest.platformProjectRoot, 'app/src/main/res/xml')
        await mkdir(folder, { recursive: true })
        await writeFile(join(folder, `${NAME}.xml`), RULES)
        return mod
      },
    ],
  )

export default withNoTransfer
