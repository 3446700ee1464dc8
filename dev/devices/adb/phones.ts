import { createHash } from 'node:crypto';
import { copyFileSync, existsSync, mkdirSync, rmSync } from 'node:fs';
import { basename, join } from 'node:path';
import { type App, apkDigest } from '../../common/sample-app.ts';
import { packApp } from '../apk/pack-app.ts';
import { replaceFile } from '../replace-file.ts';
import { PhoneMemory } from '../screen/phone-memory.ts';

export type Phone = {
  /** Begins with `emulator-` for an emulator. */
  serial: string;
  model: string;
  /** The emulator's image. */
  avd?: string;
  apps?: App[];
};

/** As adb names them. */
type ConnectionState = 'device' | 'unauthorized' | 'offline' | 'no permissions';

/** Phones behind the stand-in for adb. Each is a folder of small files that the stand-in reads and changes. */
export class Phones {
  readonly #folder: string;

  /** Puts the stand-in into an Android SDK folder, beside the phones of earlier runs. */
  constructor(sdkFolder: string) {
    this.#folder = join(sdkFolder, 'phones');
    mkdirSync(this.#folder, { recursive: true });
    for (const [tool, place] of [
      ['adb', 'platform-tools'],
      ['../apk/aapt', 'build-tools/36.0.0'],
    ] as const) {
      mkdirSync(join(sdkFolder, place), { recursive: true });
      copyFileSync(join(import.meta.dirname, tool), join(sdkFolder, place, basename(tool)));
    }
  }

  /** A phone that was there before comes back as it was left. */
  plugIn(phone: Phone, state: ConnectionState = 'device'): void {
    if (!existsSync(join(this.#folder, phone.serial))) this.#create(phone);
    const model = phone.model.replaceAll(' ', '_');
    this.write(phone.serial, 'state', `${state} usb:1-4 product:stand_in model:${model} transport_id:1`);
  }

  unplug(serial: string): void {
    rmSync(join(this.#folder, serial, 'state'), { force: true });
  }

  /** As another program does; the next command fails. */
  restartAdb(): void {
    replaceFile(join(this.#folder, 'restarting'), '');
  }

  install(serial: string, app: App): void {
    const { packageName, versionName, versionCode } = app;
    this.write(serial, `apps/${packageName}/version`, `${versionCode} ${versionName}`);
    replaceFile(join(this.#folder, serial, 'apps', packageName, 'base.apk'), packApp(app));
    this.write(serial, `apps/${packageName}/files`, `${apkDigest(app)}  /data/app/${packageName}-1/base.apk`);
    for (const folder of ['permissions', 'operations'])
      mkdirSync(join(this.#folder, serial, 'apps', packageName, folder), { recursive: true });
  }

  uninstall(serial: string, packageName: string): void {
    rmSync(join(this.#folder, serial, 'apps', packageName), { recursive: true });
  }

  /** Sets up a Secure Folder, which is a second user of the phone. */
  addSecondUser(serial: string): void {
    this.write(serial, 'second-user', '150 Secure Folder');
  }

  /** Changes a file of the phone, such as `settings/global/hidden_api_policy`. */
  write(serial: string, file: string, text: string): void {
    replaceFile(join(this.#folder, serial, file), `${text}\n`);
  }

  /** The phone as a person's hands have it: to tap on, to change, and to see what automation did on it. */
  inHand(serial: string): PhoneMemory {
    return new PhoneMemory(join(this.#folder, serial));
  }

  #create({ serial, avd, apps = [] }: Phone): void {
    // A number of 16 digits that begins with a zero, which Android leaves out.
    const androidId = createHash('sha256').update(serial).digest('hex').slice(0, 15);
    this.write(serial, 'settings/secure/android_id', androidId);
    this.write(serial, 'settings/global/animator_duration_scale', '1.0');
    this.write(
      serial,
      'properties/ro.build.fingerprint',
      'stand-in/phone:14/AP2A.240805.005/1:user/release-keys',
    );
    this.write(serial, 'properties/sys.boot_completed', '1');
    this.write(serial, 'processes', 'system_server');
    if (avd) this.write(serial, 'avd', avd);
    for (const app of apps) this.install(serial, app);
  }
}
