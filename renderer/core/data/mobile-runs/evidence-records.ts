import type { ArtifactKind } from '../../../../shared/contracts/mobile-runs/artifacts.ts';
import { serviceNow } from '../../../../shared/contracts/service-time.ts';

/** A file that an attempt left behind, as the service lists it. */
export type EvidenceItem = {
  id: string;
  /** A newer service may know more kinds. */
  kind: ArtifactKind | (string & {});
  /** AVAILABLE, UNVERIFIED, or why it is gone. */
  availability: string;
  mimeType: string;
  fileSizeBytes?: number | null;
  createdAt?: string | null;
  /** When the service drops the file. */
  expiresAt?: string | null;
};

export type EvidencePage = {
  items: EvidenceItem[];
  /** How many files the attempt has in all. */
  total: number;
  /** Missing on the last page. */
  nextCursor?: string | null;
};

/** Whether the file can be opened at this moment. */
export function isEvidenceAvailable({ availability, expiresAt }: EvidenceItem): boolean {
  return availability === 'AVAILABLE' && !!expiresAt && Date.parse(expiresAt) > serviceNow();
}
