/*
 * Follows a plan's files from creation to removal, and checks that reading, removing and creating
 * refuse whatever is out of order with one and the same error. Every test works on real files in a
 * temporary folder of its own, which `setUp` makes and removes again. The tampering cases first
 * write a genuine receipt, so that the one change made to it is what gets refused.
 */
import {
  chmodSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { openTemporaryFolder } from '../../core/storage/temporary-folder.fixture.ts';
import type { BrowserWorkerPlan } from './browser-worker-plan.ts';
import {
  createBrowserWorkerPlan,
  readWorkerReceipt,
  removeWorkerPlanDirectory,
  writeWorkerReceipt,
} from './worker-plan-files.ts';

const unconfirmed = 'CLEANUP_UNCONFIRMED';

async function setUp() {
  const { folder, [Symbol.dispose]: remove } = openTemporaryFolder();
  onTestFinished(remove);
  const root = join(folder.path, 'web-run-workers');
  const plan = await createBrowserWorkerPlan(root);
  return { root, plan, receipt: join(plan.directory, 'receipt.json') };
}

test('a plan is written, followed and removed', async () => {
  const { root, plan } = await setUp();
  expect(await readWorkerReceipt(plan)).toBe(null);
  await writeWorkerReceipt(plan, 'STARTING', null);
  await writeWorkerReceipt(plan, 'CLOSED', null, 'RUN_TIMEOUT');
  expect(await readWorkerReceipt(plan)).toMatchObject({ phase: 'CLOSED', endReason: 'RUN_TIMEOUT' });
  expect(readdirSync(plan.directory).sort()).toEqual(['intent.json', 'receipt.json']);

  // 'READY' needs a browser. The receipt is checked before anything is written, so the 'CLOSED'
  // one stays in place.
  await expect(writeWorkerReceipt(plan, 'READY', null)).rejects.toThrow('Invalid worker receipt');
  await removeWorkerPlanDirectory(plan);
  // The second call finds no folder and has nothing to do.
  await removeWorkerPlanDirectory(plan);
  expect(readdirSync(root)).toEqual([]);
});

type Tampering = (place: { plan: BrowserWorkerPlan; receipt: string }) => void | Promise<void>;
const rewrite = (change: (text: string) => string): Tampering => {
  return ({ receipt }) => writeFileSync(receipt, change(readFileSync(receipt, 'utf8')));
};

// The changed letter leaves the JSON intact but no longer fits the seal. Padding to 524,289
// characters adds only blanks, which JSON allows, so it is the limit of 524,288 bytes that refuses
// it.
test.skipIf(process.platform === 'win32').each<[string, Tampering]>([
  ['changed in one letter', rewrite((text) => text.replace('WAITING', 'WAITINg'))],
  ['made larger than any note', rewrite((text) => text.padEnd(524_289))],
  ['open to others', ({ receipt }) => chmodSync(receipt, 0o640)],
  ['in a folder open to others', ({ plan }) => chmodSync(plan.directory, 0o750)],
  [
    'a link',
    ({ receipt }) => {
      // The link leads to the genuine receipt, yet `lstat` looks at the link itself, which is no
      // regular file.
      renameSync(receipt, `${receipt}.real`);
      symlinkSync(`${receipt}.real`, receipt);
    },
  ],
  [
    "another plan's",
    async ({ receipt }) => {
      // The other plan seals with its own key, so a receipt that is valid there fails here.
      const other = await setUp();
      await writeWorkerReceipt(other.plan, 'CLOSED', null);
      renameSync(other.receipt, receipt);
    },
  ],
])('a receipt is not believed when it is %s', async (_what, tamper) => {
  const { plan, receipt } = await setUp();
  await writeWorkerReceipt(plan, 'WAITING', null);
  await tamper({ plan, receipt });
  await expect(readWorkerReceipt(plan)).rejects.toThrow(unconfirmed);
});

test('a folder with anything unknown in it stays as it is', async () => {
  const { plan } = await setUp();
  // A killed write leaves such a name. It is found before the first removal, so the intent
  // survives too.
  writeFileSync(join(plan.directory, '.write-1'), '');
  await expect(removeWorkerPlanDirectory(plan)).rejects.toThrow(unconfirmed);
  expect(readdirSync(plan.directory).sort()).toEqual(['.write-1', 'intent.json']);
});

test('plans are only made where nobody else can look', async () => {
  const { root } = await setUp();
  await expect(createBrowserWorkerPlan('web-run-workers')).rejects.toThrow(unconfirmed);
  if (process.platform === 'win32') return;
  const open = join(root, 'open');
  mkdirSync(open);
  // Set separately, because the mode given to `mkdir` is narrowed by the process's umask.
  chmodSync(open, 0o755);
  await expect(createBrowserWorkerPlan(open)).rejects.toThrow(unconfirmed);
});
