import { createPublicKey } from 'node:crypto';
import { normalizeServerOrigin } from '../../main/core/session/server-origin.ts';
import { UpdateConfiguration } from '../../main/host/updates/update-configuration.ts';

/** What a package knows of its servers; the application reads both from its package description. */
export type ReleaseSettings = {
  /** The server of whoever has not signed in yet; without it that of `product.ts`. */
  vostrelServerUrl?: string;
  /** Without it the packages do not update themselves. */
  vostrelUpdate?: UpdateConfiguration;
};

/** Takes the settings from the environment, and refuses those with which no application could work. */
export function readReleaseSettings(environment: NodeJS.ProcessEnv): ReleaseSettings {
  const {
    VOSTREL_SERVER_URL: server,
    VOSTREL_UPDATE_ORIGIN: origin,
    VOSTREL_UPDATE_CHANNEL: channel = 'development',
    VOSTREL_UPDATE_PUBLIC_KEY: key = '',
  } = environment;
  return {
    ...(server && { vostrelServerUrl: normalizeServerOrigin(server) }),
    ...(origin && {
      vostrelUpdate: UpdateConfiguration.parse({ origin, channel, publicKey: readPublicKey(key) }),
    }),
  };
}

/** Writes the key anew, as a private one given by mistake would else go out with every package. */
function readPublicKey(text: string): string {
  try {
    const key = createPublicKey(text);
    if (key.asymmetricKeyType === 'ed25519') return key.export({ type: 'spki', format: 'pem' }).toString();
  } catch {
    // It is no key at all.
  }
  throw new Error('VOSTREL_UPDATE_PUBLIC_KEY has to be an Ed25519 key in PEM form');
}

/** Where the update server has the releases of a channel, in a folder for each system. */
export const releaseFolder = ({ origin, channel }: UpdateConfiguration) =>
  `${origin}/desktop/updates/${channel}`;
