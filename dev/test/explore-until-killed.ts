import { openComputer } from '../../main/core/agent/agent-computer.fixture.ts';
import { openTemporaryFolder } from '../../main/core/storage/temporary-folder.fixture.ts';
import type { DiscoveryRunRef } from '../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoverySelection } from '../../shared/contracts/discovery/discovery-selection.ts';
import { type ExploringSite, openExploringEngine } from './exploring-engine.ts';

/** What a computer needs to know that explores in a process of its own. */
export type MortalExplorer = {
  origin: string;
  path: string;
  site: ExploringSite;
  selection: DiscoverySelection;
  left?: DiscoveryRunRef | undefined;
};

const { origin, path, site, selection, left }: MortalExplorer = JSON.parse(process.argv[2] ?? '');
const folder = { path, cipher: openTemporaryFolder().folder.cipher };
const engine = openExploringEngine(openComputer(folder, origin), folder, site, selection);
console.log('Begins');
if (left) {
  // The answer with the run's name may have come too late for the last one to write it down.
  await engine.controller.reconcileRecovery();
  await engine.resume(left);
} else {
  await engine.start();
}
