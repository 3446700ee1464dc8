import { onTestFinished } from 'vitest';
import { DesktopAuth } from '../auth/desktop-auth.ts';
import { openSecureStore, type SecureFolder } from '../storage/secure-json-store.ts';
import { openTemporaryFolder } from '../storage/temporary-folder.fixture.ts';
import { AgentRegistry, type AgentRegistryOptions } from './agent-registry.ts';
import { openAgentStores } from './agent-stores.ts';

type Person = 'seoyeon' | 'haruto' | 'emma';
type Service = { origin: string; control: { signIn(person: Person): unknown } };

/** The session and the agent over one folder of files; opening the folder again is a restart. */
export function openComputer(
  folder: SecureFolder,
  environmentOrigin: string,
  options: Partial<AgentRegistryOptions> = {},
) {
  const store = openSecureStore(folder, 'desktop-session.enc');
  const auth = new DesktopAuth({ store, openBrowser: async () => {}, environmentOrigin });
  const stores = openAgentStores(folder);
  const registry = new AgentRegistry({ ...stores, auth, os: 'linux-x64', appVersion: '1.2.3', ...options });
  return { auth, registry };
}

/** A computer of its own on which Seoyeon is signed in. Its unique name also serves its agent. */
export function setUpComputer(service: Service, options?: Partial<AgentRegistryOptions>) {
  const temporary = openTemporaryFolder();
  onTestFinished(() => temporary[Symbol.dispose]());
  const { folder, keychain } = temporary;
  const restart = () => openComputer(folder, service.origin, options);
  const computer = restart();
  const login = (person: Person) => computer.auth.getCore().session.accept(service.control.signIn(person));
  login('seoyeon');
  return { ...computer, folder, keychain, name: folder.path, restart, login };
}
