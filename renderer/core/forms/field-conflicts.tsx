import { Alert, Button, Fieldset, Group, Stack, Text } from '@mantine/core';
import type { RefObject } from 'react';
import type { FieldValues } from 'react-hook-form';
import { useTranslation } from '../language/use-translation.ts';
import type { FieldConflict } from './use-record-form.ts';

type Props<Values extends FieldValues> = {
  record: { conflicts: FieldConflict<Values>[]; conflictPanel: RefObject<HTMLDivElement | null> };
  labelOf: (field: FieldConflict<Values>['field']) => string;
  /** A value as the user knows it; texts and lists of texts need none. */
  textOf?: (value: unknown, field: FieldConflict<Values>['field']) => string;
};

/** Has the user choose where somebody else has changed the same fields, with both values in sight. */
export function FieldConflicts<Values extends FieldValues>({
  record,
  labelOf,
  textOf = plainText,
}: Props<Values>) {
  const { t } = useTranslation();
  if (record.conflicts.length === 0) return null;
  return (
    <Alert color="orange" ref={record.conflictPanel} tabIndex={-1} title={t('desktopWorkspace.conflict')}>
      <Stack gap="sm">
        {record.conflicts.map(({ field, mine, theirs, keepMine, takeTheirs }) => (
          <Fieldset key={field} variant="unstyled" legend={labelOf(field)}>
            <Value name={t('desktopWorkspace.conflictTheirs')} text={textOf(theirs, field)} />
            <Value name={t('desktopWorkspace.conflictMine')} text={textOf(mine, field)} />
            <Group gap="xs" mt={4}>
              <Button size="compact-xs" variant="light" onClick={takeTheirs}>
                {t('desktopWorkspace.takeTheirs')}
              </Button>
              <Button size="compact-xs" variant="light" onClick={keepMine}>
                {t('desktopWorkspace.keepMine')}
              </Button>
            </Group>
          </Fieldset>
        ))}
      </Stack>
    </Alert>
  );
}

function Value({ name, text }: { name: string; text: string }) {
  const { t } = useTranslation();
  return (
    <Text size="sm" lineClamp={4} style={{ overflowWrap: 'anywhere', whiteSpace: 'pre-line' }}>
      {name}: {text || t('desktopWorkspace.conflictEmpty')}
    </Text>
  );
}

const plainText = (value: unknown): string => (Array.isArray(value) ? value.join(', ') : String(value ?? ''));
