import { openComputer } from '../../main/core/agent/agent-computer.fixture.ts';
import { openTemporaryFolder } from '../../main/core/storage/temporary-folder.fixture.ts';
import type { DiscoveryRunRef } from '../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoverySelection } from '../../shared/contracts/discovery/discovery-selection.ts';
import { openExploringEngine, type PhoneTools } from './exploring-engine.ts';

/** What a computer needs to know that explores in a process of its own. */
export type ExplorerInput = {
  origin: string;
  path: string;
  phoneTools: PhoneTools;
  selection: DiscoverySelection;
  left?: DiscoveryRunRef | undefined;
};

const { origin, path, phoneTools, selection, left }: ExplorerInput = JSON.parse(process.argv[2] ?? '');
const folder = { path, cipher: openTemporaryFolder().folder.cipher };
const engine = openExploringEngine(openComputer(folder, origin), folder, phoneTools, selection);
console.log('Begins');
if (left) {
  // The last process may have been killed before it could write down which run it had started.
  await engine.controller.reconcileRecovery();
  await engine.resume(left);
} else {
  await engine.start();
}
