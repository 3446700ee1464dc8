/*
 * Draws a row of icon buttons from a table, each with a tooltip that names its shortcut. The
 * buttons only announce the shortcuts; the keys themselves are handled by the step editor and the
 * list. Moving and copying call `edits` directly, while removing goes through `onRemove`, as the
 * parent has to look after the focus first.
 */
import { ActionIcon, Group, Tooltip } from '@mantine/core';
import { IconArrowDown, IconArrowUp, IconCopy, IconTrash } from '@tabler/icons-react';
import type { MessageKey } from '../../../../../shared/catalogs/catalogs.ts';
import { useTranslation } from '../../../../core/language/use-translation.ts';
import type { StepEdits } from './create-step-edits.ts';
import { describeShortcut, stepShortcuts } from './step-keys.ts';

type Props = { isFirst: boolean; isLast: boolean; canAdd: boolean; edits: StepEdits; onRemove: () => void };

/** Moves, copies and removes the selected step. */
export function StepButtons({ isFirst, isLast, canAdd, edits, onRemove }: Props) {
  const { t } = useTranslation();
  // Each row holds the shortcut's name, the label, the icon, whether the button is off, and what
  // it does. The button stays clickable when it is off, so the click handler has to check that
  // flag itself. For `up` the tooltip ends in `(Alt+↑)`.
  const buttons: [keyof typeof stepShortcuts, MessageKey, typeof IconCopy, boolean, () => void][] = [
    ['up', 'desktopScenario.up', IconArrowUp, isFirst, () => edits.move(-1)],
    ['down', 'desktopScenario.down', IconArrowDown, isLast, () => edits.move(1)],
    ['duplicate', 'desktopScenario.duplicate', IconCopy, !canAdd, edits.duplicate],
    ['remove', 'desktopScenario.remove', IconTrash, false, onRemove],
  ];
  return (
    <Group gap={4}>
      {buttons.map(([name, label, ButtonIcon, isOff, act]) => (
        <Tooltip key={name} label={`${t(label)} (${describeShortcut(stepShortcuts[name])})`}>
          <ActionIcon
            variant="subtle"
            color="gray"
            aria-label={t(label)}
            aria-keyshortcuts={stepShortcuts[name]}
            // A disabled button would lose the focus at the end of the list.
            aria-disabled={isOff}
            data-disabled={isOff || undefined}
            onClick={() => !isOff && act()}
          >
            <ButtonIcon size={18} aria-hidden />
          </ActionIcon>
        </Tooltip>
      ))}
    </Group>
  );
}
