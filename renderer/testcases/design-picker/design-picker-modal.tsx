/*
 * Shows a dialog in which designs are chosen from a list or a canvas. It holds only the search
 * text and the view; the selected ids stay with the caller and change through onChange at each
 * toggle, not at confirmation. The designs come from the snapshot if there is one, otherwise from
 * the project's graph, and DesignPreviewArea filters and draws them.
 */
import { Badge, Button, Modal, SegmentedControl, Text, TextInput } from '@mantine/core';
import { IconSearch } from '@tabler/icons-react';
import { useDeferredValue, useState } from 'react';
import type { DesignConnection } from '../../core/data/designs/design-connection-records.ts';
import { useDesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import './design-picker.css';
import { type DesignPickerView, DesignPreviewArea } from './design-preview-area.tsx';

type Props = {
  /**
   * Also decides when the project's designs may be read.
   */
  opened: boolean;
  /** Whose designs are offered when no snapshot is given. */
  projectId: string;
  /**
   * Takes the place of the project's designs: while it is given, nothing is fetched and projectId
   * has no effect on what is shown.
   */
  snapshot?: { designs: readonly Design[]; connections: readonly DesignConnection[] };
  /** Owned by the caller; may name designs that aren't shown. */
  selectedIds: readonly string[];
  /**
   * Receives the whole new list, not just the id that was toggled.
   */
  onChange: (ids: string[]) => void;
  /**
   * Gets no ids, as the caller already has them from onChange. The dialog doesn't close itself
   * afterwards; that too is up to the caller.
   */
  onConfirm: () => void;
  /**
   * Runs for Cancel as well as for the dialog's own ways to close. Toggles made so far have
   * already reached onChange, so a caller that wants to drop them has to put the former ids back.
   */
  onClose: () => void;
  title?: string;
  description?: string;
  /**
   * Replaces the whole default label, including the count in it.
   */
  confirmLabel?: string;
  className?: string;
};

const block = 'vostrel-testcase-design-picker';

/** Keeps its search and view when it closes, as the next step is often linked right after. */
export function DesignPickerModal(props: Props) {
  const { opened, projectId, snapshot, selectedIds, onChange, onClose } = props;
  const { t } = useTranslation();
  const [search, setSearch] = useState('');
  // The canvas is made anew for other designs, which no key should wait for.
  const shownSearch = useDeferredValue(search);
  // Survives closing like the search, because the state belongs to this component and not to the
  // content of the modal.
  const [view, setView] = useState<DesignPickerView>('canvas');
  // A hook can't be called conditionally, so the switch is in enabled: the reading waits for the
  // first opening and is left out when a snapshot is given.
  const graph = useDesignGraphSnapshot(projectId, undefined, { enabled: opened && !snapshot });
  // Counts all selected ids, also those that the search hides or that aren't among the designs.
  // With three chosen and one of them found, it still says 3.
  const count = selectedIds.length;

  return (
    <Modal
      opened={opened}
      onClose={onClose}
      title={props.title ?? t('testcases.steps.designPicker.title')}
      size="min(1200px, calc(100vw - 32px))"
      className={`${block} ${props.className ?? ''}`.trimEnd()}
      closeButtonProps={{ 'aria-label': t('common.close') }}
    >
      <Text size="sm" c="dimmed">
        {props.description ?? t('testcases.steps.designPicker.description')}
      </Text>
      <div className={`${block}__bar`}>
        <TextInput
          className={`${block}__search`}
          value={search}
          onChange={(event) => setSearch(event.currentTarget.value)}
          placeholder={t('testcases.steps.designPicker.searchPlaceholder')}
          aria-label={t('testcases.steps.designPicker.searchPlaceholder')}
          leftSection={<IconSearch size={16} aria-hidden />}
          data-autofocus
        />
        <SegmentedControl<DesignPickerView>
          value={view}
          onChange={setView}
          data={(['list', 'canvas'] as const).map((value) => ({
            value,
            label: t(`testcases.steps.designPicker.view.${value}`),
          }))}
        />
      </div>
      <DesignPreviewArea
        content={snapshot ?? graph.data}
        hasFailed={graph.isError}
        search={shownSearch}
        view={view}
        selectedIds={selectedIds}
        onChange={onChange}
      />
      <footer className={`${block}__footer`}>
        <Badge variant="light" color={count > 0 ? undefined : 'gray'}>
          {t('testcases.steps.designPicker.selectedCount', { count })}
        </Badge>
        <Text size="sm" c="dimmed">
          {t('testcases.steps.designPicker.multiSelectHint')}
        </Text>
        <Button variant="default" ml="auto" onClick={onClose}>
          {t('common.cancel')}
        </Button>
        <Button onClick={props.onConfirm}>
          {props.confirmLabel ?? t('testcases.steps.designPicker.confirm', { count })}
        </Button>
      </footer>
    </Modal>
  );
}
