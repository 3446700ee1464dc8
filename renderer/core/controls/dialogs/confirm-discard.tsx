import { useCallback } from 'react';
import { useTranslation } from '../../language/use-translation.ts';
import { useConfirm } from './confirm.tsx';

type DiscardQuestion = {
  /** The class of the question's text, which names the place that asks. */
  messageClass: string;
  onDiscard: () => void;
};

/** Asks before typed text is lost. */
export function useConfirmDiscard(): (question: DiscardQuestion) => void {
  const { t } = useTranslation();
  const confirm = useConfirm();
  return useCallback(
    ({ messageClass, onDiscard }) =>
      confirm({
        title: t('desktopWorkspace.unsavedTitle'),
        message: t('desktopWorkspace.unsavedMessage'),
        messageClass,
        action: t('desktopWorkspace.discard'),
        onConfirm: onDiscard,
      }),
    [t, confirm],
  );
}
