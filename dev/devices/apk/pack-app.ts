import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { App } from '../../common/sample-app.ts';
import { zip } from '../../common/zip.ts';

const icon = 'res/mipmap-xxxhdpi-v4/ic_launcher.png';
/** What newer phones show is drawn from layers, and no picture by itself. The SDK's tool names nothing else then. */
const layeredIcon = 'res/mipmap-anydpi-v26/ic_launcher.xml';

/** The file that an app is installed from. Its manifest stands there as the SDK's tool prints it. */
export function packApp({ packageName, versionCode, versionName }: App): Buffer {
  const manifest = `package: name='${packageName}' versionCode='${versionCode}' versionName='${versionName}'
application-label:'달무리'
application-icon-640:'${layeredIcon}'
application-icon-65534:'${layeredIcon}'
application: label='달무리' icon='${layeredIcon}'
`;
  return zip({
    'AndroidManifest.xml': manifest,
    [icon]: readFileSync(join(import.meta.dirname, 'icon.png')),
    [layeredIcon]: '<adaptive-icon/>',
  });
}
