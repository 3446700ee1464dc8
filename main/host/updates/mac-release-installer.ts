import { spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { access, constants, mkdir, mkdtemp, realpath, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { readBounded } from '../../core/http/read-bounded.ts';
import { downloadReleaseArchive, type OnTransfer } from './download-release-archive.ts';
import { fetchRelease } from './fetch-release.ts';
import { journalPath, updatesFolder, writePendingInstall } from './install-journal.ts';
import { type InstalledApplication, installedBundle } from './installed-application.ts';
import { type MacTools, macTools, runTool } from './mac-tools.ts';
import { isNewerVersion, type ReleaseManifest, verifyReleaseEnvelope } from './release-manifest.ts';
import { bundleName, unpackBundle, verifyBundle } from './staged-bundle.ts';
import { removeFormerTransactions, transactionPrefix } from './transaction-folders.ts';
import { readUpdateConfiguration, type UpdateConfiguration } from './update-configuration.ts';
import { UpdateError } from './update-error.ts';
import { updateInstallScript } from './update-install-script.ts';

const checkTimeoutMs = 15_000;
const longestEnvelope = 32_768;

type MacReleaseInstallerOptions = InstalledApplication & {
  /** Read afresh at every check. */
  readPackageDescription: () => unknown;
  /** Asks the desktop shell to end the application. */
  quit: () => void;
  arch?: string;
  tools?: MacTools;
};

/** Updates the application on macOS. Nothing is unpacked before our signature vouches for each of its bytes. */
export class MacReleaseInstaller {
  /** What the last check found, if it is newer than what runs. */
  release: ReleaseManifest | undefined;
  /** Path of the new bundle, verified and beside the installed one. */
  staged: string | undefined;
  /** Path of the folder that holds everything of this update. */
  transaction: string | undefined;

  readonly #options: MacReleaseInstallerOptions;
  readonly #tools: MacTools;

  constructor(options: MacReleaseInstallerOptions) {
    this.#options = options;
    this.#tools = options.tools ?? macTools;
  }

  configuration(): UpdateConfiguration {
    return readUpdateConfiguration(this.#options.readPackageDescription);
  }

  async check(): Promise<ReleaseManifest | undefined> {
    const { arch = process.arch, version } = this.#options;
    const configuration = this.configuration();
    const { origin, channel } = configuration;
    const address = `${origin}/desktop/updates/${channel}/mac-${arch}/release.json`;
    const body = await fetchRelease(address, checkTimeoutMs, 'UPDATE_CHECK_FAILED');
    const tooLarge = () => new UpdateError('UPDATE_MANIFEST_TOO_LARGE');
    const envelope = JSON.parse((await readBounded(body, longestEnvelope, tooLarge)).toString());
    const release = verifyReleaseEnvelope(envelope, { ...configuration, arch });
    this.release = isNewerVersion(release.version, version) ? release : undefined;
    return this.release;
  }

  /** Whether a new version could take the place of the one that runs. */
  async canInstall(): Promise<boolean> {
    return this.#findInstallFolder().then(
      () => true,
      () => false,
    );
  }

  async download(onTransfer: OnTransfer): Promise<void> {
    const { release } = this;
    if (!release) throw new UpdateError('UPDATE_NOT_AVAILABLE');
    const folder = await this.#findInstallFolder();
    await removeFormerTransactions(this.#tools, folder);
    const transaction = await mkdtemp(join(folder, transactionPrefix));
    try {
      const archive = join(transaction, 'update.zip');
      await downloadReleaseArchive(release, archive, onTransfer);
      const staged = await unpackBundle(this.#tools, archive, join(transaction, 'extracted'));
      await verifyBundle(this.#tools, staged, release.version);
      this.staged = staged;
      this.transaction = transaction;
    } catch (error) {
      await runTool(this.#tools.rm, '-rf', transaction);
      throw error;
    }
  }

  /** Hands over to a script that outlives the application, and ends the application. */
  async install(): Promise<void> {
    const { release, staged, transaction } = this;
    if (!release || !staged || !transaction) throw new UpdateError('UPDATE_NOT_DOWNLOADED');
    const { quit, userData } = this.#options;
    const appPath = installedBundle(this.#options);
    const folder = updatesFolder(userData);
    const id = randomUUID();
    const script = join(folder, `${id}.sh`);
    const ack = join(folder, `${id}.ack`);
    const backup = join(transaction, 'previous.app');

    await mkdir(folder, { recursive: true, mode: 0o700 });
    writePendingInstall(userData, { version: release.version, appPath, ack, backup });
    await writeFile(script, updateInstallScript, { mode: 0o700 });
    const installation = spawn(
      this.#tools.bash,
      [
        script,
        String(process.pid),
        appPath,
        staged,
        backup,
        journalPath(userData),
        ack,
        join(folder, 'install.log'),
      ],
      { detached: true, stdio: 'ignore' },
    );
    await once(installation, 'spawn');
    installation.unref();
    quit();
  }

  /** The folder that holds the installed bundle, where the new one can take its place by a mere renaming. */
  async #findInstallFolder(): Promise<string> {
    const bundle = installedBundle(this.#options);
    // From a disk image, or from the hidden copy that macOS starts of a fresh download, nothing can be replaced.
    const isPassing = bundle.startsWith('/Volumes/') || bundle.includes('/AppTranslocation/');
    if (basename(bundle) !== bundleName || isPassing) {
      throw new UpdateError('UPDATE_INSTALL_LOCATION_INVALID');
    }
    const folder = await realpath(dirname(bundle));
    // An application that another account has installed can't be moved away, even where its folder may be changed.
    for (const path of [folder, bundle]) await access(path, constants.W_OK);
    return folder;
  }
}
