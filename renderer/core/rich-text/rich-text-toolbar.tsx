/*
 * Draws the formatting buttons of an editor, which they find through the context of the
 * RichTextEditor around them, so this has to be rendered inside one. One helper handles the tab
 * stop both when the toolbar is attached and when the focus moves within it, then with the focused
 * element as its second argument.
 */
import { RichTextEditor } from '@mantine/tiptap';
import { useTranslation } from '../language/use-translation.ts';
import { holdOneTabStop, moveInToolbar } from './toolbar-focus.ts';

type Props = {
  isSticky: boolean;
  /** Keeps the link's form inside the editor, so that going there doesn't count as leaving it. */
  isContained?: boolean;
};

export function RichTextToolbar({ isSticky, isContained = false }: Props) {
  const { t } = useTranslation();
  // The Mod-k shortcut of OwnLink looks up data-link-control and clicks what it finds, so the
  // attribute must stay on the link button. While no toolbar is drawn, the shortcut finds nothing
  // to click.
  return (
    <RichTextEditor.Toolbar
      ref={holdOneTabStop}
      sticky={isSticky}
      stickyOffset={60}
      role="toolbar"
      aria-label={t('richText.toolbar')}
      onKeyDown={moveInToolbar}
      onFocus={({ currentTarget, target }) => holdOneTabStop(currentTarget, target)}
    >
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
        <RichTextEditor.Link
          data-link-control
          popoverProps={{ withinPortal: !isContained, returnFocus: true }}
        />
        <RichTextEditor.Unlink />
      </RichTextEditor.ControlsGroup>
    </RichTextEditor.Toolbar>
  );
}
