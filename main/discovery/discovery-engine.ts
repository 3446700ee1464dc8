import { DiscoveryContractError } from '../../shared/contracts/discovery/discovery-contract-error.ts';
import {
  type CreateDiscoveryUserControl,
  type DiscoveryController,
  type DiscoveryOwnerJournal,
  type DiscoveryPreviewStore,
  idleDiscoveryState,
} from '../host/ports/discovery-ports.ts';

/*
 * Stands where this build has no engine for explorations. Nothing of it runs, so whoever stops it or looks at it is told the
 * truth; whoever wants work done is refused, with the code that pages know for it.
 */

async function refuse(): Promise<never> {
  throw new DiscoveryContractError('PROTOCOL_UNSUPPORTED');
}

const nothing = () => {};

const discoveryController: DiscoveryController = {
  isBusy: () => false,
  getState: () => idleDiscoveryState,
  getRecoveryOwner: () => null,
  reconcileRecovery: refuse,
  start: refuse,
  resumeWaiting: refuse,
  resumeExploration: refuse,
  resumeAssets: refuse,
  cancel: refuse,
  answer: refuse,
  invalidate: nothing,
};

const createDiscoveryUserControl: CreateDiscoveryUserControl = () => ({
  readRun: refuse,
  dispose: nothing,
});

const discoveryPreviewStore: DiscoveryPreviewStore = {
  read: () => ({ success: false, error: { code: 'PROTOCOL_UNSUPPORTED' } }),
  clear: nothing,
};

const discoveryOwnerJournal: DiscoveryOwnerJournal = { retryCleanup: nothing };

/** Explores apps with the help of the service's AI. */
export function createDiscoveryEngine() {
  return {
    discoveryController,
    createDiscoveryUserControl,
    discoveryPreviewStore,
    discoveryOwnerJournal,
  };
}
