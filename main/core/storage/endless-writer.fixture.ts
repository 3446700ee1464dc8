import { openSecureStore } from './secure-json-store.ts';

/** Saves two large values in turn until it is killed; its cipher costs nothing, so most kills strike a write. */
const [path = '', durable] = process.argv.slice(2);
const values = ['a', 'b'].map((letter) => Buffer.from(JSON.stringify(letter.repeat(4_000_000))));
const cipher = {
  available: () => true,
  encrypt: (round: string) => values[Number(round) % 2] ?? Buffer.alloc(0),
  decrypt: String,
};
const store = openSecureStore({ path, cipher }, 'x.enc', { durable: durable === 'true' });
for (let round = 0; ; round += 1) {
  store.save(round);
  if (round === 2) process.stdout.write('writing');
}
