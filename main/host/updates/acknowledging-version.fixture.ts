import { acknowledgeUpdateLaunch } from './acknowledge-update-launch.ts';

/** The main process of a new version, as far as its update is concerned. */
const [executable = '', userData = '', version = ''] = process.argv.slice(2);
await acknowledgeUpdateLaunch({ isPackaged: true, platform: 'darwin', executable, userData, version });
