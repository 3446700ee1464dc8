import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { EvidenceArtifact } from '../../../../shared/contracts/web-runs/web-evidence.ts';

/** Why there is no picture to be seen. `captureEvidence` is absent where nobody asked for it. */
export function missingEvidenceKey(
  artifacts: readonly EvidenceArtifact[],
  captureEvidence: boolean | null | undefined,
): MessageKey {
  if (artifacts.some(({ status }) => status === 'UNAVAILABLE')) return 'webExecution.evidenceUnavailable';
  if (artifacts.length > 0) return 'webExecution.evidenceExpired';
  if (captureEvidence === false) return 'webExecution.evidenceDisabled';
  return captureEvidence === null ? 'webExecution.evidenceUnknown' : 'webExecution.noEvidence';
}
