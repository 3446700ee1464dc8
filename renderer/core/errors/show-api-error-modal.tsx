import { modals } from '@mantine/modals';
import { isCancelled } from '../transport/request-failure.ts';
import { isShownByForm } from './changed-meanwhile.ts';
import { describeApiError } from './describe-api-error.ts';
import { isTyping } from './is-typing.ts';
import { NoticeDialogBody } from './notice-dialog-body.tsx';
import { showRefusal } from './refusal-notice.ts';
import { translate } from './translate.ts';

/**
 * Shows a failed request in a dialog of its own, or in a notice while the user types; fits a mutation's `onError`.
 * A write whose input would be lost takes `useKeptWrite` instead.
 */
export const showApiErrorModal = (error: unknown): void => show(error);

/** The same for a change that the user no longer looks at: a notice names the record. */
export function showRefusedChange(error: unknown, record = ''): void {
  const title = [translate('desktopWorkspace.notStored', ''), record].filter(Boolean).join(': ');
  show(error, { title, message: describeApiError(error).message });
}

function show(error: unknown, notice?: { title: string; message: string }): void {
  if (isCancelled(error) || isShownByForm(error)) return;
  if (isTyping()) {
    showRefusal(error, notice, notice === undefined);
    return;
  }
  const modalId = `api-error-${Date.now()}-${Math.random().toString(36).slice(2)}`;
  modals.open({
    modalId,
    title: translate('modal.error.title', '요청을 완료하지 못했어요'),
    centered: true,
    size: 'sm',
    closeOnClickOutside: false,
    children: (
      <NoticeDialogBody
        key={modalId}
        tone="error"
        heading={translate('modal.error.heading', '문제가 발생했지만 다시 진행할 수 있어요')}
        description={translate(
          'modal.error.description',
          '아래 내용을 확인한 뒤 안내에 따라 다시 시도해주세요.',
        )}
        message={describeApiError(error).message}
        note={translate(
          'modal.error.help',
          '같은 문제가 계속되면 잠시 후 다시 시도하거나 관리자에게 문의해주세요.',
        )}
        actionLabel={translate('modal.error.action', '확인했어요')}
        onAction={() => modals.close(modalId)}
      />
    ),
  });
}
