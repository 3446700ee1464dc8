/*
 * Turns the kind of an evidence item into the catalogue key of its label and into the name of its
 * saved file. Both parse the kind first, so one that the schema rejects gets the unknown label and
 * a file name without an extension.
 */
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { ARTIFACT_KINDS, ArtifactKind } from '../../../shared/contracts/mobile-runs/artifacts.ts';
import type { EvidenceItem } from '../../core/data/mobile-runs/evidence-records.ts';

const labelKeys: Record<ArtifactKind, MessageKey> = {
  SCREENSHOT: 'mobileEvidence.screenshot',
  HIERARCHY: 'mobileEvidence.hierarchy',
  LOG: 'mobileEvidence.log',
  VIDEO: 'mobileEvidence.video',
};

const knownKind = (kind: string) => ArtifactKind.safeParse(kind).data;

export function evidenceLabelKey({ kind }: EvidenceItem): MessageKey {
  const known = knownKind(kind);
  return known ? labelKeys[known] : 'mobileEvidence.unknown';
}

export function evidenceFileName({ id, kind }: EvidenceItem): string {
  const known = knownKind(kind);
  return `execution-evidence-${id}${known ? `.${ARTIFACT_KINDS[known].extension}` : ''}`;
}
