import { mkdtempDisposableSync, readdirSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openDevices } from '../../../dev/devices/devices.ts';
import { pixel } from '../../../dev/devices/sample-phones.ts';
import { startService } from '../../../dev/service/service.ts';
import { setUpComputer } from '../../core/agent/agent-computer.fixture.ts';
import type { Picture } from '../../core/picture.ts';
import { writePngChunk } from '../../devices/capture/png-chunks.ts';
import { bindDiscoveryUserAccess } from '../service/discovery-user-access.ts';
import { normalizeAppIcon } from './normalize-app-icon.ts';
import { prepareProjectLogo } from './prepare-project-logo.ts';

/** A picture whose file holds nothing but its size. */
const picture = (width: number, height: number): Picture => ({
  width,
  height,
  resize: picture,
  toPng: () => Buffer.from(`${width} × ${height}`),
  toJpeg: () => Buffer.alloc(0),
});

test("an explored app's icon becomes the logo of a project that has none", async () => {
  const service = await startService();
  onTestFinished(service.stop);
  const { auth } = setUpComputer(service);
  using folder = mkdtempDisposableSync(join(tmpdir(), 'vostrel-logo-'));
  const { environment } = openDevices(folder.path, [pixel]);
  vi.stubEnv('ANDROID_SDK_ROOT', environment.ANDROID_SDK_ROOT);
  vi.stubEnv('TMPDIR', folder.path);
  onTestFinished(() => void vi.unstubAllEnvs());
  const { projects, files, fileContents } = service.control.records;
  const projectId = 'prj_dalmuri';
  const readProject = () => projects.find(projectId) ?? expect.fail();
  const prepare = (deviceKeySnapshot: string) =>
    prepareProjectLogo(
      bindDiscoveryUserAccess(auth),
      { projectId, platform: 'ANDROID', deviceKeySnapshot, packageSnapshot: 'example.dalmuri.app' },
      () => picture(300, 300),
      new AbortController().signal,
    );
  const posts = () => service.control.requests('POST /api/projects/:projectId/logo/auto').length;

  await prepare(pixel.serial);
  expect(posts()).toBe(0);

  projects.change(readProject(), { logoKey: null });
  await prepare('no-such-phone');
  expect([posts(), readProject().logoKey]).toEqual([1, null]);

  await prepare(pixel.serial);
  const logo = files.where({ key: readProject().logoKey ?? '' }).first();
  const content = fileContents.where({ fileId: logo?.id ?? '' }).first();
  expect(Buffer.from(content?.base64 ?? '', 'base64').toString()).toBe('256 × 256');
  expect(readdirSync(folder.path)).toEqual(['android-sdk']);
});

const sizes = (width: number, height: number) => Buffer.from([width >> 8, width, height >> 8, height]);
const png = (width: number, height: number) => {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  return Buffer.concat([Buffer.from('89504e470d0a1a0a', 'hex'), writePngChunk('IHDR', header)]);
};
/** A JPEG with another table in front of the frame's header. */
const jpeg = (width: number, height: number) =>
  Buffer.concat([Buffer.from('ffd8ffc40003aaffc2000b08', 'hex'), sizes(height, width), Buffer.alloc(3)]);

test.for<[string, Buffer, [number, number], string | null]>([
  ['a large icon', png(512, 512), [512, 512], '256 × 256'],
  ['a small icon', png(100, 40), [100, 40], '100 × 40'],
  ['a wide photo', jpeg(1000, 300), [1000, 300], '256 × 77'],
  ['a picture that would take all memory', png(60_000, 60_000), [1, 1], null],
  ['a file of an unknown kind', Buffer.from('RIFF....WEBPVP8 '), [1, 1], null],
])('%s', ([, file, [width, height], logo]) => {
  const icon = normalizeAppIcon(file, () => picture(width, height));
  expect(icon && Buffer.from(icon, 'base64').toString()).toBe(logo);
});
