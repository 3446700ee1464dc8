import type { WebLocator } from '../../../shared/contracts/web-runs/web-script.ts';
import type { Observation } from './observation-registry.ts';

export type ObservedTarget = Observation & { by: WebLocator['by']; name: string; visible: boolean };

/** What a run's page says, without what could open an account. */
export type WebObservation = {
  schemaVersion: 1;
  revision: number;
  origin: string;
  aria: string;
  targets: ObservedTarget[];
};
