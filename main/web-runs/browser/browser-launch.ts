import { Uuid } from '../../../shared/contracts/primitives.ts';
import { BrowserLaunchRequest } from './browser-launch-request.ts';
import { pickEnvironment } from './pick-environment.ts';
import { runOwnerArgument } from './process-ownership.ts';

const passedOn = [
  'PATH',
  'HOME',
  'USERPROFILE',
  'LOCALAPPDATA',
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

/** What the browser driver starts a run's browser with. Nothing of it may find a way around the run's proxy. */
export function browserLaunchOptions(request: BrowserLaunchRequest, nonce: string) {
  const { browser, timeoutMs, proxy } = BrowserLaunchRequest.parse(request);
  return {
    ...browser,
    host: '127.0.0.1',
    headless: true,
    timeout: timeoutMs,
    env: browserEnvironment(),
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
