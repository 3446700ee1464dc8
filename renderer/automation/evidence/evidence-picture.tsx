/*
 * Shows an image file in a modal that stays open as long as `file` is not null. The picture is
 * drawn from an object URL and left out while there is none; if the browser can't display it,
 * `onUnreadable` tells the caller.
 */
import { AppModal } from '../../core/controls/dialogs/app-modal.tsx';
import { useObjectUrl } from '../../core/controls/images/use-object-url.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = { file: Blob | null; onClose: () => void; onUnreadable: () => void };

export function EvidencePicture({ file, onClose, onUnreadable }: Props) {
  const { t } = useTranslation();
  const url = useObjectUrl(file);
  return (
    <AppModal opened={file !== null} onClose={onClose} size="xl" title={t('mobileEvidence.preview')}>
      {url && (
        <img
          className="vostrel-mobile-evidence__picture"
          src={url}
          alt={t('mobileEvidence.screenshot')}
          onError={onUnreadable}
        />
      )}
    </AppModal>
  );
}
