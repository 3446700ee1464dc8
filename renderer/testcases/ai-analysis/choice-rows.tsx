import { Checkbox } from '@mantine/core';
import { type ReactNode, useMemo, useRef, useState } from 'react';
import { type RowList, VirtualRows } from '../../core/controls/rows/virtual-rows.tsx';
import { analysisPart } from './analysis-part.ts';

type Props<Choice> = {
  label: string;
  choices: readonly Choice[];
  nameOf: (choice: Choice) => string;
  ids: ReadonlySet<string>;
  onToggle: (choice: Choice) => void;
  estimateHeight: () => number;
  /** The look of the list and of its rows. */
  part: 'rule' | 'case';
  /** What stands beside the checkbox. */
  children: (choice: Choice) => ReactNode;
};

/** A list of records to tick, of which there may be thousands. */
export function ChoiceRows<Choice extends { id: string }>(props: Props<Choice>) {
  const { label, choices, nameOf, ids, onToggle, estimateHeight, part, children } = props;
  const rows = useMemo(() => choices.map((choice) => ({ key: choice.id, choice })), [choices]);
  const list = useRef<RowList>(null);
  const [focusedId, setFocusedId] = useState<string>();
  return (
    <VirtualRows
      listRef={list}
      rows={rows}
      estimateHeight={estimateHeight}
      pinnedKeys={[focusedId]}
      areaProps={{ className: analysisPart(`${part}s`) }}
      role="list"
      aria-label={label}
      renderRow={({ key, choice }) => (
        // biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is within it.
        <label className={analysisPart(part)} onFocus={() => setFocusedId(key)}>
          <Checkbox
            size="xs"
            aria-label={nameOf(choice)}
            checked={ids.has(choice.id)}
            onChange={() => onToggle(choice)}
          />
          <span className={analysisPart('text')}>{children(choice)}</span>
        </label>
      )}
    />
  );
}
