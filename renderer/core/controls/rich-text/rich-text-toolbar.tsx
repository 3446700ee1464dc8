/*
 * Lays out the formatting buttons of a rich text editor in four groups: text styles, headings,
 * blocks and links. The controls find their editor through the context of the surrounding
 * `RichTextEditor`, so this must be rendered inside one. When sticky, the toolbar keeps 60 pixels
 * from the top while the content scrolls.
 */
import { RichTextEditor } from '@mantine/tiptap';

export function RichTextToolbar({ isSticky }: { isSticky: boolean }) {
  return (
    <RichTextEditor.Toolbar sticky={isSticky} stickyOffset={60}>
      <RichTextEditor.ControlsGroup>
        <RichTextEditor.Bold />
        <RichTextEditor.Italic />
        <RichTextEditor.Strikethrough />
        <RichTextEditor.ClearFormatting />
        <RichTextEditor.Code />
      </RichTextEditor.ControlsGroup>
      <RichTextEditor.ControlsGroup>
        <RichTextEditor.H1 />
        <RichTextEditor.H2 />
        <RichTextEditor.H3 />
        <RichTextEditor.H4 />
      </RichTextEditor.ControlsGroup>
      <RichTextEditor.ControlsGroup>
        <RichTextEditor.Blockquote />
        <RichTextEditor.Hr />
        <RichTextEditor.BulletList />
        <RichTextEditor.OrderedList />
      </RichTextEditor.ControlsGroup>
      <RichTextEditor.ControlsGroup>
        <RichTextEditor.Link />
        <RichTextEditor.Unlink />
      </RichTextEditor.ControlsGroup>
    </RichTextEditor.Toolbar>
  );
}
