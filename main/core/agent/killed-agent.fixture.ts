/*
 * Registers, rotates and disconnects an agent with the folder, server origin and name given on the
 * command line. Both stores are wrapped so that their writing methods share one counter, and the
 * process kills itself when the counter reaches the given number.
 */
import type { SecureJsonStore } from '../storage/secure-json-store.ts';
import { openTemporaryFolder } from '../storage/temporary-folder.fixture.ts';
import { openComputer } from './agent-computer.fixture.ts';
import { openAgentStores } from './agent-stores.ts';

/** Goes through an agent's whole life, and dies just before its nth change of a file. */
const [path = '', origin = '', deadlyChange, name = ''] = process.argv.slice(2);
const { cipher } = openTemporaryFolder().folder;
const folder = { path, cipher };
let changes = 0;

const { credentialStore, revocationStore } = openAgentStores(folder);
const { registry } = openComputer(folder, origin, {
  credentialStore: mortal(credentialStore),
  revocationStore: mortal(revocationStore),
});
await registry.register({ name, projectIds: ['prj_dalmuri'] });
await registry.rotate();
await registry.disconnect();

function mortal(store: SecureJsonStore): SecureJsonStore {
  const count = () => {
    changes += 1;
    // SIGKILL cannot be caught, so no `finally` block or exit handler tidies up. With 2, the first
    // change is made and the second is not.
    if (changes === Number(deadlyChange)) process.kill(process.pid, 'SIGKILL');
  };
  return {
    ...store,
    save(value) {
      count();
      store.save(value);
    },
    remove() {
      count();
      store.remove();
    },
    clear() {
      count();
      store.clear();
    },
  };
}
