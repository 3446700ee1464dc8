import { Button, Loader } from '@mantine/core';
import { useState } from 'react';
import { SharedRichTextEditor } from '../../core/controls/rich-text/shared-rich-text-editor.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import './test-record.css';
import { type MemoComposerOptions, useMemoComposer } from './use-memo-composer.ts';

export function MemoComposer(props: MemoComposerOptions) {
  const { t } = useTranslation();
  const { field, editor, content, write, add, isSending, canAdd } = useMemoComposer(props);
  // The network may go in the midst of a word, which is no reason to stop writing.
  const [canWrite, setCanWrite] = useState(!props.readOnly);
  if (!canWrite && !props.readOnly) setCanWrite(true);
  return (
    <div ref={field} className="vostrel-test-record__composer">
      <SharedRichTextEditor
        key={editor.key}
        value={content}
        onChange={write}
        placeholder={t('milestones.recordMemoPlaceholder')}
        projectId={props.place.projectId}
        stickyToolbar={false}
        readOnly={!canWrite}
        enterAt={editor.enterAt}
      />
      {/* Stays enabled while it is busy, as a disabled button would lose the focus. */}
      <Button
        aria-busy={isSending}
        leftSection={isSending && <Loader size={16} color="currentColor" />}
        disabled={!canAdd}
        onClick={() => void add()}
      >
        {t('milestones.addMemo')}
      </Button>
    </div>
  );
}
