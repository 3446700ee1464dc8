import { lookup } from 'node:dns/promises';
import { isIP } from 'node:net';
import { HttpOrigin } from '../../../shared/contracts/http-origin.ts';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { WebEnvironment } from '../../../shared/contracts/web-runs/web-environment.ts';
import { classifyAddress, normalizeAddress } from './address-class.ts';
import { LocalApproval } from './local-approval.ts';

export type ResolvedAddress = { address: string; family: number };

/** Gives every address of a host name. */
export type ResolveHost = (hostname: string) => Promise<ResolvedAddress[]>;

export const resolveHost: ResolveHost = (hostname) => lookup(hostname, { all: true, order: 'verbatim' });

export type Destination = { url: URL; hostname: string; port: number };

/** Any of the addresses may be used, in this order. */
export type CheckedDestination = Destination & { addresses: ResolvedAddress[] };

const longestUrl = 8192;
const mostAddresses = 64;

/** What filters of advertising answer for a name that they withhold. */
const noAddress = ['0.0.0.0', '::'];
const ownAddress = ['127.0.0.1', '::1'];

/** Names that only some network or computer gives: there, an own address is an answer like any other. */
const privateName =
  /^[^.]+$|\.(localhost|local|test|internal|intranet|private|corp|home|lan|home\.arpa)\.?$/i;

/** Hosts that hand the credentials of a cloud machine to whoever asks from within. */
const METADATA_HOSTS = [
  'metadata.google.internal',
  'metadata',
  'instance-data',
  'instance-data.ec2.internal',
];
const metadataDomain = '.metadata.google.internal';

/** Where one run may go: to the origins of its environment, and there only to addresses that were allowed. */
export class DestinationGuard {
  readonly #resolve: ResolveHost;
  readonly #origins: ReadonlySet<string>;
  readonly #approved: ReadonlyMap<string, ReadonlySet<string>>;
  /** The address that each origin has answered at. */
  readonly #reached = new Map<string, string>();
  readonly #baseUrl: string;
  readonly #foundNames = new Set<string>();
  readonly #withheld = new Set<string>();

  constructor(
    { environment, localApprovals }: { environment: WebEnvironment; localApprovals: LocalApproval[] },
    resolve = resolveHost,
  ) {
    this.#resolve = resolve;
    this.#baseUrl = environment.baseUrl;
    this.#origins = new Set(WebEnvironment.parse(environment).allowedOrigins);
    this.#approved = approvedAddresses(localApprovals, this.#origins);
    for (const origin of this.#origins) this.destination(origin);
  }

  /** Checks what an address says by itself, before any name is looked up. */
  destination(text: string): Destination {
    const url = URL.parse(text);
    if (!url) throw new LocalWebBoundaryError('DESTINATION_INVALID');
    const hostname = url.hostname.replace(/^\[|\]$/g, '');
    if (!this.#isAllowed(url) || isMetadataHost(hostname) || hostname.includes('%')) {
      throw new LocalWebBoundaryError('DESTINATION_FORBIDDEN');
    }
    if (isIP(hostname) && classifyAddress(hostname) === 'DENIED') throw addressForbidden();
    return { url, hostname, port: Number(url.port) || (url.protocol === 'https:' ? 443 : 80) };
  }

  /** What an environment would have to allow for this address, if it is only refused for its origin. */
  missingOrigin(text: string): string | undefined {
    const { data: origin } = HttpOrigin.safeParse(URL.parse(text)?.origin);
    return origin && !this.#origins.has(origin) ? origin : undefined;
  }

  /**
   * Looks the host up and returns those of its addresses that may be connected to. Whoever looks up the name once more
   * may be sent elsewhere.
   */
  async authorize(text: string): Promise<CheckedDestination> {
    const destination = this.destination(text);
    const addresses = await this.#lookUp(destination);
    const approved = this.#approved.get(destination.url.origin);
    const allowed = addresses.filter(({ address }) => mayReach(address, approved));
    if (allowed.length === 0) throw addressForbidden();
    const reached = this.#reached.get(destination.url.origin);
    const isOther = ({ address }: ResolvedAddress) => Number(normalizeAddress(address) !== reached);
    return { ...destination, addresses: allowed.sort((one, other) => isOther(one) - isOther(other)) };
  }

  /** Later connections begin with the address that took this one, as each try of a silent one takes seconds. */
  noteReached({ url }: Destination, address: string | undefined): void {
    if (address) this.#reached.set(url.origin, normalizeAddress(address));
  }

  /**
   * Whether this computer has never been able to reach an additional origin, as behind a filter of advertising. Its users
   * see the site without it, too.
   */
  isWithheld(address: string): boolean {
    const origin = URL.parse(address)?.origin ?? '';
    return this.#withheld.has(origin) && !this.#reached.has(origin);
  }

  async #lookUp({ hostname, url: { origin } }: Destination): Promise<ResolvedAddress[]> {
    const note = (isWithheld: boolean) => {
      if (isWithheld && origin !== this.#baseUrl) this.#withheld.add(origin);
      else this.#withheld.delete(origin);
    };
    try {
      const addresses = await lookUpAddresses(hostname, this.#resolve);
      const isOwn = addresses.every(({ address }) => ownAddress.includes(address));
      note(isOwn && !isIP(hostname) && !privateName.test(hostname));
      this.#foundNames.add(hostname);
      return addresses;
    } catch (error) {
      note(isNoSuchName(error) && !this.#foundNames.has(hostname));
      throw error;
    }
  }

  #isAllowed({ protocol, username, password, href, origin }: URL): boolean {
    return (
      (protocol === 'https:' || protocol === 'http:') &&
      !username &&
      !password &&
      href.length <= longestUrl &&
      this.#origins.has(origin)
    );
  }
}

/** The addresses of a host without those that are always denied. A computer's own name often has such ones, too. */
export async function lookUpAddresses(hostname: string, resolve: ResolveHost): Promise<ResolvedAddress[]> {
  const answers = await addressesOf(hostname, resolve);
  const isSafe = ({ address, family }: ResolvedAddress) =>
    isIP(address) === family && classifyAddress(address) !== 'DENIED';
  const safe = answers.filter(isSafe);
  if (safe.length === 0 || answers.length > mostAddresses) throw addressForbidden();
  return safe;
}

async function addressesOf(hostname: string, resolve: ResolveHost): Promise<ResolvedAddress[]> {
  const family = isIP(hostname);
  if (family) return [{ address: hostname, family }];
  const answers = await resolve(hostname).catch((error) => {
    throw new LocalWebBoundaryError('DNS_UNAVAILABLE', { cause: error });
  });
  const isWithheld = answers.length > 0 && answers.every(({ address }) => noAddress.includes(address));
  if (isWithheld) throw new LocalWebBoundaryError('DNS_UNAVAILABLE');
  return answers;
}

/** A name server that doesn't answer says nothing about a name. */
function isNoSuchName(error: unknown): boolean {
  if (!(error instanceof LocalWebBoundaryError) || error.code !== 'DNS_UNAVAILABLE') return false;
  const cause = error.cause as NodeJS.ErrnoException | undefined;
  return !cause || cause.code === 'ENOTFOUND';
}

function approvedAddresses(localApprovals: LocalApproval[], origins: ReadonlySet<string>) {
  const approved = new Map<string, ReadonlySet<string>>();
  for (const { origin, addresses } of localApprovals.map((approval) => LocalApproval.parse(approval))) {
    const areLocal = addresses.every((address) => classifyAddress(address) === 'LOCAL');
    if (!origins.has(origin) || approved.has(origin) || !areLocal) {
      throw new LocalWebBoundaryError('LOCAL_APPROVAL_INVALID');
    }
    approved.set(origin, new Set(addresses.map(normalizeAddress)));
  }
  return approved;
}

function isMetadataHost(hostname: string): boolean {
  const name = hostname.toLowerCase().replace(/\.$/, '');
  return METADATA_HOSTS.includes(name) || name.endsWith(metadataDomain);
}

const mayReach = (address: string, approved?: ReadonlySet<string>) =>
  classifyAddress(address) === 'PUBLIC' || !!approved?.has(normalizeAddress(address));

const addressForbidden = () => new LocalWebBoundaryError('ADDRESS_FORBIDDEN');
