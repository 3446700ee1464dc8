import { Input } from '@mantine/core';
import { useState } from 'react';
import { type LazyPart, useLazyPart } from '../controls/lazy-part.ts';
import { PlainRichText } from './plain-rich-text.tsx';
import type { SharedRichTextEditor } from './shared-rich-text-editor.tsx';
import type { EntryPoint } from './use-rich-text-editor.ts';

const editor: LazyPart<typeof SharedRichTextEditor> = {
  load: async () => (await import('./shared-rich-text-editor.tsx')).SharedRichTextEditor,
};

const emptyDocument = '<p></p>';

type Props = {
  label: string;
  /** The content to begin with; the field keeps its own from then on. */
  value: string;
  onChange: (html: string) => void;
  placeholder?: string;
  projectId?: string;
  readOnly?: boolean;
  error?: string;
};

/**
 * Rich text whose editor is made only when the field is entered, as a page may hold hundreds of these fields. What is
 * typed before the editor's code has loaded becomes plain paragraphs.
 */
export function RichTextField({ value, error, ...field }: Props) {
  const { loaded: Editor } = useLazyPart(editor);
  const [content, setContent] = useState(value);
  const [enterAt, setEnterAt] = useState<EntryPoint>();

  return (
    <div>
      {Editor && enterAt ? (
        <Editor
          {...field}
          value={content}
          onChange={(html) => field.onChange(html === emptyDocument ? '' : html)}
          enterAt={enterAt}
        />
      ) : (
        <PlainRichText
          {...field}
          content={content}
          isEditorLoaded={Editor !== undefined}
          onEnter={setEnterAt}
          onLeave={setContent}
        />
      )}
      {error && (
        <Input.Error mt={4} data-error>
          {error}
        </Input.Error>
      )}
    </div>
  );
}
