import type { Records } from '../records/records.ts';
import type { Clock } from './clock.ts';
import type { SignedAddresses } from './signed-addresses.ts';

/** What every route works with. */
export type ServiceContext = {
  db: Records;
  clock: Clock;
  addresses: SignedAddresses;
  /** The service's own address. */
  origin: string;
  /** The address of the object store. */
  objectStore: string;
  /** How long a computer that runs a web test may say nothing, in milliseconds. */
  webRunLease: number;
  explorer: ExplorerSettings;
};

/** What a test may ask of the AI that explores apps. */
export type ExplorerSettings = {
  /** How many actions a run may take. */
  actionLimit: number;
  /** The number of the decision, counted from 1, that is a question to the user whatever the screen shows. */
  questionAt: number | null;
  /** After how many screens it has seen enough. */
  screenLimit: number;
  /** Whether it is still busy with what it was asked to write about its screens. */
  isWriting: boolean;
};
