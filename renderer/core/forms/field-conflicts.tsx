import { Alert, Button, Text } from '@mantine/core';
import type { ReactNode, RefObject } from 'react';
import { flushSync } from 'react-dom';
import type { FieldValues } from 'react-hook-form';
import { useTranslation } from '../language/use-translation.ts';
import './field-conflicts.css';
import type { FieldConflict } from './use-record-form.ts';

type Props<Values extends FieldValues> = {
  record: { conflicts: FieldConflict<Values>[]; conflictPanel: RefObject<HTMLDivElement | null> };
  labelOf: (field: FieldConflict<Values>['field']) => string;
  /** A value as the user knows it; texts and lists of texts need none. */
  textOf?: (value: unknown, field: FieldConflict<Values>['field']) => ReactNode;
};

/** Has the user choose where somebody else has changed the same fields, with both values in sight. */
export function FieldConflicts<Values extends FieldValues>({
  record: { conflicts, conflictPanel },
  labelOf,
  textOf = plainText,
}: Props<Values>) {
  const { t } = useTranslation();
  if (conflicts.length === 0) return null;

  /** The pressed button goes with its choice. The keyboard goes on at the next choice, or at the way to save. */
  const choose = (take: () => void) => {
    const form = conflictPanel.current?.closest('form');
    flushSync(take);
    const next = conflictPanel.current?.querySelector('button') ?? form?.querySelector(saveButton);
    (next ?? form?.querySelector<HTMLElement>('input, textarea'))?.focus();
  };
  return (
    <Alert
      className="vostrel-field-conflicts"
      variant="outline"
      color="orange"
      ref={conflictPanel}
      tabIndex={-1}
      title={t('desktopWorkspace.conflict')}
    >
      {conflicts.map(({ field, mine, theirs, keepMine, takeTheirs }) => (
        <fieldset key={field} className="vostrel-field-conflict">
          <legend className="vostrel-field-conflict__field">{labelOf(field)}</legend>
          <Value
            name={t('desktopWorkspace.conflictTheirs')}
            text={textOf(theirs, field)}
            action={t('desktopWorkspace.takeTheirs')}
            onChoose={() => choose(takeTheirs)}
          />
          <Value
            name={t('desktopWorkspace.conflictMine')}
            text={textOf(mine, field)}
            action={t('desktopWorkspace.keepMine')}
            onChoose={() => choose(keepMine)}
          />
        </fieldset>
      ))}
    </Alert>
  );
}

const saveButton = 'button[type="submit"]:not(:disabled)';

type ValueProps = { name: string; text: ReactNode; action: string; onChoose: () => void };

function Value({ name, text, action, onChoose }: ValueProps) {
  const { t } = useTranslation();
  return (
    <div className="vostrel-field-conflict__value">
      <div className="vostrel-field-conflict__text">
        <Text size="xs" c="dimmed">
          {name}
        </Text>
        <Text size="sm" lineClamp={4} style={{ whiteSpace: 'pre-line' }}>
          {text || t('desktopWorkspace.conflictEmpty')}
        </Text>
      </div>
      <Button size="compact-xs" variant="light" onClick={onChoose}>
        {action}
      </Button>
    </div>
  );
}

const plainText = (value: unknown): string => (Array.isArray(value) ? value.join(', ') : String(value ?? ''));
