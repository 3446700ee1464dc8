import { useEffect, useState } from 'react';
import { keepFailedWrite } from '../../errors/failed-writes.ts';
import { useTranslation } from '../../language/use-translation.ts';
import { dropHalfTyped, findHalfTyped, halfTypedFields } from '../../session/half-typed.ts';

type Options = {
  /** Where the titles are half typed. */
  room: string;
  /** The fields that there are, by their names; undefined as long as that isn't known. */
  fields: ReadonlySet<string> | undefined;
  canWrite: boolean;
};

/**
 * Shows half-typed titles in a notice once their field is gone, as somebody else has deleted the record, or once the user
 * may not write any more.
 */
export function useLostTitles({ room, fields, canWrite }: Options): void {
  const { t } = useTranslation();
  // At first it may just not be known yet.
  const [couldWrite, setCouldWrite] = useState(canWrite);
  if (canWrite && !couldWrite) setCouldWrite(true);
  const isRightOver = couldWrite && !canWrite;
  useEffect(() => {
    if (!fields) return;
    for (const field of halfTypedFields(room)) {
      const work = findHalfTyped(room, field);
      if (!work || (fields.has(field) && !isRightOver)) continue;
      dropHalfTyped(room, field);
      keepFailedWrite({
        what: work.text,
        reason: t(isRightOver ? 'desktopWorkspace.readOnly' : 'desktopWorkspace.titleLost'),
      });
    }
  }, [room, fields, isRightOver, t]);
}
