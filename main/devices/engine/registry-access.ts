import { mkdir, mkdtempDisposable, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { getCACertificates } from 'node:tls';
import type { AppiumSetupError } from '../../../shared/contracts/devices/appium-setup.ts';
import { outsideRoute } from '../../core/http/outside-route.ts';
import { knowsSystemCertificates } from './runtime-versions.ts';

export type RunTool = (
  program: 'node' | 'npm',
  args: readonly string[],
  environment: NodeJS.ProcessEnv,
) => Promise<string>;

/** How this computer's other programs get out of a company's network. */
export type CompanyNetwork = { findRoute: typeof outsideRoute; readCertificates: () => string[] };

export const thisNetwork: CompanyNetwork = {
  findRoute: outsideRoute,
  readCertificates: () => [...getCACertificates('system'), ...getCACertificates('extra')],
};

/** What npm asks for first when it installs the engine; whether it gets an answer shows within seconds. */
const firstRequest = ['view', 'appium@3', 'version', '--fetch-retries=0', '--fetch-timeout=10000'];

/** Proxies as browsers name them, and as npm does. */
const schemes: Record<string, string> = {
  PROXY: 'http',
  HTTPS: 'https',
  SOCKS: 'socks4a',
  SOCKS5: 'socks5h',
};

/**
 * The variables with which npm reaches its registry where a company signs all traffic anew, with a certificate that only
 * the system knows, or lets it out through the system's proxy alone.
 */
export async function registryAccess(
  run: RunTool,
  certificatesFile: string,
  network: CompanyNetwork,
): Promise<NodeJS.ProcessEnv> {
  const trust = knowsSystemCertificates(await run('node', ['--version'], {}))
    ? { NODE_USE_SYSTEM_CA: '1' }
    : await writeCertificates(certificatesFile, network);
  const proxy = await findProxy(run, network);
  // npm has proxies of its own settings, and a system's may ask for a login that only browsers know.
  if (!proxy || (await isReached(run, trust))) return trust;
  return { ...trust, npm_config_https_proxy: proxy };
}

/** Without them npm still knows the usual certificates, which do in most networks. */
async function writeCertificates(
  file: string,
  { readCertificates }: CompanyNetwork,
): Promise<NodeJS.ProcessEnv> {
  try {
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, readCertificates().join('\n'));
    return { NODE_EXTRA_CA_CERTS: file };
  } catch {
    return {};
  }
}

async function findProxy(run: RunTool, { findRoute }: CompanyNetwork): Promise<string | undefined> {
  // npm keeps an address with a password to itself.
  const registry = await run('npm', ['config', 'get', 'registry'], {}).catch(() => '');
  if (!URL.canParse(registry)) return undefined;
  const route = await findRoute(new URL(registry).origin);
  const [, kind = '', place] = /^\s*(\w+) ([^\s;]+)/.exec(route) ?? [];
  return schemes[kind] && `${schemes[kind]}://${place}`;
}

async function isReached(run: RunTool, trust: NodeJS.ProcessEnv): Promise<boolean> {
  // What npm keeps would answer in place of the registry.
  await using cache = await mkdtempDisposable(join(tmpdir(), 'vostrel-'));
  try {
    await run('npm', [...firstRequest, `--cache=${cache.path}`], trust);
    return true;
  } catch (error) {
    // Any other failure is told by the installation itself.
    const { code } = error as AppiumSetupError;
    return code !== 'NETWORK_UNAVAILABLE' && code !== 'SETUP_TIMEOUT';
  }
}
