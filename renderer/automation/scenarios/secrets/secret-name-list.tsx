import { Button, Text } from '@mantine/core';
import { useRef } from 'react';
import { useConfirm } from '../../../core/controls/dialogs/confirm.tsx';
import { useNextRow } from '../../../core/controls/focus/use-next-row.ts';
import { QueryStateView } from '../../../core/controls/states/query-state-view.tsx';
import { WorkspaceStateView } from '../../../core/controls/states/workspace-state-view.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { useMobileSecrets } from './use-mobile-secrets.ts';
import type { SecretWrites } from './use-secret-writes.ts';

type Props = {
  names: ReturnType<typeof useMobileSecrets>['names'];
  fixedName: string | undefined;
  enabled: boolean;
  writes: SecretWrites;
  onSelect: (name: string) => void;
};

export function SecretNameList({ names, fixedName, enabled, writes, onSelect }: Props) {
  const { t } = useTranslation();
  const confirm = useConfirm();
  const list = useRef<HTMLUListElement>(null);
  const known = enabled ? names.data : undefined;
  const shown = known?.filter((name) => fixedName === undefined || name === fixedName) ?? [];
  const isOff = !enabled || writes.isRegistering || writes.removing !== undefined;

  const rowProps = useNextRow(shown, () => list.current?.focus());

  return (
    <>
      <QueryStateView query={names} enabled={enabled} centered={false} />
      {known && !names.error && <WorkspaceStateView empty={shown.length === 0} centered={false} />}
      <ul ref={list} tabIndex={-1} className="vostrel-desktop-mobile-secrets__names">
        {shown.map((name) => (
          <li key={name} {...rowProps(name)} className="vostrel-desktop-mobile-secrets__row">
            <Text size="sm" className="vostrel-desktop-mobile-secrets__row-name">
              {name}
            </Text>
            <Button
              size="xs"
              variant="light"
              aria-label={`${t('desktopSecrets.use')}: ${name}`}
              disabled={isOff}
              onClick={() => onSelect(name)}
            >
              {t('desktopSecrets.use')}
            </Button>
            <Button
              size="xs"
              variant="default"
              aria-label={t('desktopSecrets.deleteName', { name })}
              loading={writes.removing === name}
              disabled={isOff}
              onClick={() =>
                confirm({
                  title: t('desktopSecrets.deleteName', { name }),
                  message: t('desktopSecrets.deleteNotice'),
                  onConfirm: () => void writes.remove(name),
                })
              }
            >
              {t('common.delete')}
            </Button>
          </li>
        ))}
      </ul>
    </>
  );
}
