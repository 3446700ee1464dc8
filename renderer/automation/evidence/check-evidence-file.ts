import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { type EvidenceItem, isEvidenceAvailable } from '../../core/data/mobile-runs/evidence-records.ts';

export type EvidenceUse = 'preview' | 'download';

type Fetched = {
  /** The file's record when the user opened it. */
  clicked: EvidenceItem;
  /** The file's record in the latest list, if it is still there. */
  listed: EvidenceItem | undefined;
  file: Blob;
  use: EvidenceUse;
};

const plainType = (type: string) => type.split(';', 1)[0]?.trim().toLowerCase();

/** Why a file must not be shown: it is no longer kept, or it isn't the one that the service registered. */
export function checkEvidenceFile({ clicked, listed, file, use }: Fetched): MessageKey | undefined {
  if (!listed || !isEvidenceAvailable(listed) || !isEvidenceAvailable(clicked)) {
    return listed?.availability === 'UNVERIFIED' ? 'mobileEvidence.unverified' : 'mobileEvidence.expired';
  }
  const isTheRegisteredOne =
    file.size === listed.fileSizeBytes &&
    plainType(file.type) === plainType(listed.mimeType) &&
    listed.kind === clicked.kind &&
    (use === 'download' || listed.kind === 'SCREENSHOT');
  return isTheRegisteredOne ? undefined : 'mobileEvidence.invalidFile';
}
