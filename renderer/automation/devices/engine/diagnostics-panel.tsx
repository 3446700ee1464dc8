import { Badge, Button, Card, Text } from '@mantine/core';
import { useState } from 'react';
import type { DiagnosticsReply } from '../../../../shared/contracts/devices/runner-diagnostics.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { platformNames } from '../platform-names.ts';
import { AutomationEnginePrepareModal } from './automation-engine-prepare-modal.tsx';
import './diagnostics-panel.css';
import { type RuntimeState, runtimeChecks } from './runtime-checks.ts';

type Props = {
  diagnostics: DiagnosticsReply | undefined;
  loading: boolean;
  /** Called when the engine has been prepared, as the diagnostics are out of date then. */
  onPrepared: () => void;
  className?: string;
};

const stateColors: Record<RuntimeState, string> = {
  ready: 'teal',
  missing: 'orange',
  checking: 'gray',
  unknown: 'gray',
};

/** Shows which parts of the automation engine are ready on this computer, and prepares missing ones. */
export function DiagnosticsPanel({ diagnostics, loading, onPrepared, className }: Props) {
  const { t } = useTranslation();
  const [prepared, setPrepared] = useState<MobilePlatform>('android');
  const [isPreparing, setIsPreparing] = useState(false);

  const items = runtimeChecks.map(({ id, isReady, detail, preparedFor }) => {
    const isItemReady = diagnostics && isReady(diagnostics);
    if (loading) return { id, state: 'checking', detail: t('desktopDiagnostics.checking') } as const;
    if (!diagnostics || isItemReady === undefined) {
      return { id, state: 'unknown', detail: t('desktopDiagnostics.unknown') } as const;
    }
    const state = isItemReady ? 'ready' : 'missing';
    return { id, state, detail: detail(state, diagnostics, t), preparedFor } as const;
  });

  return (
    <Card withBorder aria-busy={loading} className={className}>
      <Text fw={600}>{t('desktopDiagnostics.checklist')}</Text>
      <ul className="vostrel-desktop-diagnostics__items">
        {items.map(({ id, state, detail, preparedFor }) => (
          <li key={id} className="vostrel-desktop-diagnostics__item" data-runtime={id} data-state={state}>
            <div>
              <Text size="sm" fw={500}>
                {t(`desktopDiagnostics.${id}`)}
              </Text>
              <Text size="xs" c="dimmed">
                {detail}
              </Text>
            </div>
            {state === 'missing' && preparedFor && (
              <Button
                variant="default"
                size="compact-xs"
                aria-label={`${t('desktopDiagnostics.prepare')}: ${t(`desktopDiagnostics.${id}`)}`}
                onClick={() => {
                  setPrepared(preparedFor);
                  setIsPreparing(true);
                }}
              >
                {t('desktopDiagnostics.prepare')}
              </Button>
            )}
            <Badge variant="light" color={stateColors[state]}>
              {t(`desktopDiagnostics.${state}`)}
            </Badge>
          </li>
        ))}
      </ul>
      <Text size="xs" c="dimmed">
        {t('desktopDiagnostics.driverHint')}
      </Text>
      <AutomationEnginePrepareModal
        opened={isPreparing}
        device={platformNames[prepared]}
        platform={prepared}
        purpose="run"
        onClose={() => setIsPreparing(false)}
        onPrepared={() => {
          setIsPreparing(false);
          onPrepared();
        }}
      />
    </Card>
  );
}
