import childProcess from 'node:child_process';
import crypto from 'node:crypto';
import { syncBuiltinESMExports } from 'node:module';

/*
 * Electron brings a Node.js of its own: its cryptography is BoringSSL, which knows fewer algorithms, and its
 * program is the application. What would fail there must fail here too.
 */
const hashes = /^(rsa-)?(md5|sha-?(1|224|256|384|512))$/i;
const ciphers = /^(aes-?(128|192|256)-(cbc|ctr|ecb|gcm|ofb)|id-aes(128|192|256)-gcm|des-ede3?(-cbc)?)$/i;

check(crypto, ['createHash', 'createHmac', 'hash'], ([name]) => {
  if (!hashes.test(String(name))) throw new Error(`Digest method not supported: ${name}`);
});
check(crypto, ['createCipheriv', 'createDecipheriv'], ([name]) => {
  if (!ciphers.test(String(name))) throw new Error(`Unknown cipher: ${name}`);
});
check(childProcess, ['spawn', 'spawnSync', 'execFile', 'execFileSync'], ([program, ...rest]) => {
  const options = rest.find((value) => typeof value === 'object' && !Array.isArray(value));
  const { env = process.env } = (options ?? {}) as { env?: NodeJS.ProcessEnv };
  if (program === process.execPath && !env.ELECTRON_RUN_AS_NODE)
    throw new Error('This starts the application once more; ELECTRON_RUN_AS_NODE has it run a script');
});
syncBuiltinESMExports();

/** Looks at what a module's functions are called with, and leaves everything else of them as it is. */
function check(module: object, names: string[], assert: (given: unknown[]) => void): void {
  const functions = module as Record<string, () => unknown>;
  for (const name of names)
    functions[name] = new Proxy(functions[name] as () => unknown, {
      apply(target, self, given) {
        assert(given);
        return Reflect.apply(target, self, given);
      },
    });
}
