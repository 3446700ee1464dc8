import { Uuid } from '../../../shared/contracts/primitives.ts';
import { BrowserLaunchRequest } from './browser-launch-request.ts';
import { pickEnvironment } from './pick-environment.ts';
import { runOwnerArgument } from './process-ownership.ts';

const passedOn = [
  'PATH',
  'HOME',
  'USERPROFILE',
  'LOCALAPPDATA',
  'PROGRAMFILES',
  'PROGRAMFILES(X86)',
  'SYSTEMROOT',
  'SystemRoot',
  'WINDIR',
  'TMPDIR',
  'TMP',
  'TEMP',
  'LANG',
  'LC_ALL',
  'DISPLAY',
  'XDG_RUNTIME_DIR',
];

/** All that a browser under test, and the process that guards it, may know of this computer's environment. */
export function browserEnvironment(): NodeJS.ProcessEnv {
  return { NODE_ENV: process.env.NODE_ENV ?? 'production', ...pickEnvironment(passedOn) };
}

/** The sandbox keeps a hostile page off this computer. Only for root on Linux the browser refuses to start in it. */
const isSandboxed = () => process.platform !== 'linux' || process.getuid?.() !== 0;

/** On Linux the browser opens a mail address, or whatever else it does not know, with a program on its path. */
const withoutDesktopTools = () => (process.platform === 'linux' ? { PATH: '/nonexistent' } : {});

/** What the browser driver starts a run's browser with. Nothing of it may find a way around the run's proxy. */
export function browserLaunchOptions(request: BrowserLaunchRequest, nonce: string) {
  const { browser, timeoutMs, proxy, profile } = BrowserLaunchRequest.parse(request);
  return {
    ...browser,
    host: '127.0.0.1',
    headless: true,
    timeout: timeoutMs,
    env: { ...browserEnvironment(), ...withoutDesktopTools() },
    chromiumSandbox: isSandboxed(),
    // The driver takes a profile under this name alone, and keeps its own files there too.
    ...(profile && { _userDataDir: profile, artifactsDir: profile }),
    proxy,
    args: [
      runOwnerArgument(Uuid.parse(nonce)),
      '--proxy-bypass-list=<-loopback>',
      '--disable-quic',
      '--force-webrtc-ip-handling-policy=disable_non_proxied_udp',
      '--webrtc-ip-handling-policy=disable_non_proxied_udp',
      '--disable-background-networking',
    ],
  };
}
