import type { VirtualDeviceSetupState } from '../../../shared/contracts/devices/virtual-device-setup.ts';

export type ToolOptions = {
  /** Added to the application's own environment. */
  environment?: NodeJS.ProcessEnv;
  /** Whether the tool asks for consent to licences; the user is asked then. */
  asksForConsent?: boolean;
  /** The tool's whole standard input. */
  input?: string;
};

/** What an installation is made of. Each step fails once the installation is cancelled. */
export type SetupSteps = {
  signal: AbortSignal;
  enter(phase: VirtualDeviceSetupState['phase']): void;
  /** Completes when the user accepts the licence. */
  consent(license: string): Promise<void>;
  /** What the tool wrote, at most the last 2 MiB. */
  run(program: string, args: readonly string[], options?: ToolOptions): Promise<string>;
  /** A file of exactly `size` bytes, or of unknown size. */
  download(url: string, size?: number): Promise<Buffer>;
};
