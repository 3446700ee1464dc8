import type { ConsentGrant } from './automation-consent-service.ts';

/** What the user has allowed the job worker, from its start to the next stop. */
export class WorkerConsent {
  #grant: ConsentGrant | undefined;
  #resumeArtifactUploads = false;

  get grant(): ConsentGrant | undefined {
    return this.#grant;
  }

  give(grant: ConsentGrant): void {
    this.#grant = grant;
    this.#resumeArtifactUploads = true;
  }

  drop(): void {
    this.#grant = undefined;
  }

  /** True once after each start, so that uploads that had failed are tried again. */
  takeResumeArtifactUploads(): boolean {
    const resume = this.#resumeArtifactUploads;
    this.#resumeArtifactUploads = false;
    return resume;
  }
}
