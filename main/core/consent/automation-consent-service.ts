import { randomUUID } from 'node:crypto';
import {
  AutomationConsentRequest,
  type ConsentPurpose,
} from '../../../shared/contracts/devices/automation-consent.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { isDiscoveryDevice } from '../../../shared/contracts/mobile-runs/execution-device.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { isSameAccount, type LocalIdentity } from '../session/local-identity.ts';

/** What a consumed ticket allows, and for whom. */
export type ConsentGrant = Readonly<
  LocalIdentity & {
    deviceId: string;
    platform: MobilePlatform;
    purpose: ConsentPurpose;
    projectId?: string;
    appId?: string;
  }
>;

type ConsentBinding = Omit<ConsentGrant, keyof LocalIdentity>;

type ConsentTicket = {
  id: string;
  account: LocalIdentity;
  request: AutomationConsentRequest;
  expiresAt: number;
};

/** The phones and emulators that this computer has at the moment. */
export type ConnectedDevices = { listDevices(): Promise<DeviceInfo[]> };

type AutomationConsentServiceOptions = {
  readAccount: () => Promise<LocalIdentity | null>;
  deviceBridge: ConnectedDevices;
  /** Asks the user; the signal takes the question back. */
  confirm: (request: AutomationConsentRequest, device: DeviceInfo, signal: AbortSignal) => Promise<boolean>;
  now?: () => number;
};

const ticketLifetimeMs = 60_000;
const boundFields = ['deviceId', 'platform', 'purpose', 'projectId', 'appId'] as const;

/** Turns what the user allows into a ticket: for one use, soon, by the same account, for exactly that work. */
export class AutomationConsentService {
  readonly #options: AutomationConsentServiceOptions;
  readonly #now: () => number;
  /** Takes back the question that is open. */
  #asking: AbortController | undefined;
  /** Raised by `clear`, so that whatever waits meanwhile notices. */
  #generation = 0;
  /** Each request drops the one before it, so there is never a second. */
  #ticket: ConsentTicket | undefined;

  constructor(options: AutomationConsentServiceOptions) {
    this.#options = options;
    this.#now = options.now ?? Date.now;
  }

  async request(given: AutomationConsentRequest): Promise<string> {
    const request = AutomationConsentRequest.parse(given);
    if (!namesWhatItNeeds(request)) throw consentRequired();
    if (this.#asking) throw new Error('AUTOMATION_CONSENT_BUSY');
    const asking = new AbortController();
    this.#asking = asking;
    this.#ticket = undefined;
    const generation = this.#generation;
    try {
      const asked = await this.#current(request);
      if (!(await this.#options.confirm(request, asked.device, asking.signal))) {
        throw new Error('AUTOMATION_CONSENT_CANCELLED');
      }
      const { account } = await this.#current(request);
      this.#assertUnchanged(generation, asked.account, account);
      this.#ticket = { id: randomUUID(), account, request, expiresAt: this.#now() + ticketLifetimeMs };
      return this.#ticket.id;
    } finally {
      this.#asking = undefined;
    }
  }

  /** Uses the ticket up, also when it does not fit. */
  async consume(id: string, binding: ConsentBinding): Promise<ConsentGrant> {
    const ticket = this.#take(id);
    if (!ticket || ticket.expiresAt <= this.#now()) throw consentRequired();
    if (boundFields.some((field) => ticket.request[field] !== binding[field])) throw consentRequired();
    const generation = this.#generation;
    const { account } = await this.#current(ticket.request);
    this.#assertUnchanged(generation, ticket.account, account);
    return Object.freeze({ ...binding, ...account });
  }

  /** Ends the ticket, and whatever is being asked or consumed right now. */
  clear(): void {
    this.#generation += 1;
    this.#asking?.abort();
    this.#ticket = undefined;
  }

  #take(id: string): ConsentTicket | undefined {
    if (this.#ticket?.id !== id) return undefined;
    const ticket = this.#ticket;
    this.#ticket = undefined;
    return ticket;
  }

  /** Who is signed in, and the device as it is connected now. */
  async #current(request: AutomationConsentRequest): Promise<{ account: LocalIdentity; device: DeviceInfo }> {
    const account = await this.#options.readAccount();
    if (!account) throw consentRequired();
    const devices = await this.#options.deviceBridge.listDevices();
    const device = devices.find(
      ({ deviceId, platform, status }) =>
        deviceId === request.deviceId && platform === request.platform && status === 'READY',
    );
    if (!device || !canServe(device, request)) throw new Error('AUTOMATION_DEVICE_UNAVAILABLE');
    return { account, device: nameApart(device, devices) };
  }

  #assertUnchanged(generation: number, before: LocalIdentity, after: LocalIdentity): void {
    if (generation !== this.#generation || !isSameAccount(before, after)) throw consentRequired();
  }
}

/** Two phones of one kind bear the same name, so their ids stand beside it. */
function nameApart(device: DeviceInfo, devices: readonly DeviceInfo[]): DeviceInfo {
  const { deviceId, model } = device;
  const hasNamesake = devices.some((other) => other.model === model && other.deviceId !== deviceId);
  return model && hasNamesake ? { ...device, model: `${model} (${deviceId})` } : device;
}

/** Running queued tests spans projects; everything else happens to one app. */
function namesWhatItNeeds({ purpose, projectId, appId }: AutomationConsentRequest): boolean {
  return purpose === 'worker' ? !projectId && !appId : Boolean(projectId && appId);
}

function canServe(device: DeviceInfo, { purpose }: AutomationConsentRequest): boolean {
  return !purpose.startsWith('discovery') || isDiscoveryDevice({ ...device, deviceKey: device.deviceId });
}

function consentRequired(): Error {
  return new Error('AUTOMATION_CONSENT_REQUIRED');
}
