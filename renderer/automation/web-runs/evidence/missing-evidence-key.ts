import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { EvidenceArtifact } from '../../../../shared/contracts/web-runs/web-evidence.ts';

/** Why no picture is shown. `captureEvidence` is undefined where nobody has read the run's report. */
export function missingEvidenceKey(
  artifacts: readonly EvidenceArtifact[],
  captureEvidence: boolean | null | undefined,
): MessageKey {
  if (artifacts.some(({ status }) => status === 'UNAVAILABLE')) return 'webExecution.evidenceUnavailable';
  if (artifacts.length > 0) return 'webExecution.evidenceExpired';
  if (captureEvidence === false) return 'webExecution.evidenceDisabled';
  return captureEvidence === null ? 'webExecution.evidenceUnknown' : 'webExecution.noEvidence';
}
