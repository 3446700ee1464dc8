import { sameIdentity } from '../../core/session/local-identity.ts';
import type { createMobileRunEngine } from '../../devices/mobile-run-engine.ts';
import type { OutboxIdentity } from '../../devices/runs/outbox/outbox-identity.ts';
import type { DiscoveryController } from '../../discovery/controller/discovery-controller.ts';
import type { WebRunService } from '../../web-runs/web-run-engine.ts';

type Engines = Pick<ReturnType<typeof createMobileRunEngine>, 'hasUnsentResults'> & {
  discoveryController: Pick<DiscoveryController, 'isBusy' | 'getState' | 'getRecoveryOwner'>;
  webRunService: Pick<WebRunService, 'hasUnsentResults'>;
};

/** Whether this computer has begun something as this agent that no other agent could end or tell of. */
export function hasUnfinishedWork(engines: Engines, agent: OutboxIdentity): boolean {
  const { discoveryController, webRunService } = engines;
  const isExplorationLeft =
    discoveryController.getState().phase === 'RECOVERY_REQUIRED' &&
    sameIdentity(discoveryController.getRecoveryOwner(), agent);
  return (
    discoveryController.isBusy() ||
    isExplorationLeft ||
    webRunService.hasUnsentResults(agent) ||
    engines.hasUnsentResults(agent)
  );
}
