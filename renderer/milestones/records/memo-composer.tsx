/*
 * Lets the user write a memo in a rich text editor and add it with a button. useMemoComposer holds
 * the content and decides whether it can be added; this component connects its write and add to
 * the controls. The button also needs a connection, while the editor can be written in without
 * one.
 */
import { Button, Loader } from '@mantine/core';
import { lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import './test-record.css';
import { type MemoComposerOptions, useMemoComposer } from './use-memo-composer.ts';

/**
 * Made once at module level, as a component created during rendering would be a new type each time
 * and React would remount the editor.
 */
const SharedRichTextEditor = lazyScreen(
  async () => (await import('../../core/rich-text/shared-rich-text-editor.tsx')).SharedRichTextEditor,
);

export function MemoComposer(props: MemoComposerOptions) {
  const { t } = useTranslation();
  const { field, editor, content, write, add, isSending, canAdd } = useMemoComposer(props);
  const isOnline = useOnlineStatus();
  return (
    <div ref={field} className="vostrel-test-record__composer">
      <SharedRichTextEditor
        key={editor.key}
        value={content}
        onChange={write}
        placeholder={t('milestones.recordMemoPlaceholder')}
        projectId={props.place.projectId}
        stickyToolbar={false}
        readOnly={props.readOnly}
        enterAt={editor.enterAt}
      />
      {/* Stays enabled while it is busy, as a disabled button would lose the focus. */}
      <Button
        aria-busy={isSending}
        leftSection={isSending && <Loader size={16} color="currentColor" />}
        disabled={!canAdd || !isOnline}
        onClick={() => void add()}
      >
        {t('milestones.addMemo')}
      </Button>
    </div>
  );
}
