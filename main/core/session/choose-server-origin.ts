import { z } from 'zod';
import { product } from '../../../shared/product.ts';
import type { SecureJsonStore } from '../storage/secure-json-store.ts';
import { isPreviewOrigin, normalizeServerOrigin } from './server-origin.ts';

export type OriginSources = {
  /** `VOSTREL_SERVER_URL` of the environment. */
  environmentOrigin?: string | undefined;
  /** Holds the last session, which names its server. */
  store: SecureJsonStore;
  /** The parsed package description of a packaged build; a development build gives none. */
  readPackageDescription?: (() => unknown) | undefined;
};

export type ServerOrigin = {
  url: string;
  /** The stored session could not be asked yet: once the keychain opens, its server counts. */
  isProvisional: boolean;
};

const StoredServer = z.object({ serverUrl: z.string() });
const PackageDescription = z.object({ vostrelServerUrl: z.string() });

/** Where the service is: what the environment says, then the last session, then the build. */
export function chooseServerOrigin(sources: OriginSources): ServerOrigin {
  const named = usable(sources.environmentOrigin);
  if (named) return { url: normalizeServerOrigin(named), isProvisional: false };

  const record = sources.store.load();
  const stored = StoredServer.safeParse(record).data?.serverUrl;
  if (stored && isPreviewOrigin(stored)) sources.store.clear();
  else if (stored) return { url: normalizeServerOrigin(stored), isProvisional: false };

  return {
    url: normalizeServerOrigin(
      usable(readPackagedOrigin(sources.readPackageDescription)) ?? product.defaultServerOrigin,
    ),
    isProvisional: record === null && sources.store.hasValue(),
  };
}

function usable(text: string | undefined): string | undefined {
  const origin = text?.trim();
  return origin && !isPreviewOrigin(origin) ? origin : undefined;
}

function readPackagedOrigin(readPackageDescription: OriginSources['readPackageDescription']) {
  try {
    return PackageDescription.safeParse(readPackageDescription?.()).data?.vostrelServerUrl;
  } catch {
    return undefined;
  }
}
