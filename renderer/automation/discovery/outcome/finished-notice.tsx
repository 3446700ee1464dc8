import { Button, Group, Stack, Text } from '@mantine/core';
import { useEffect, useState } from 'react';
import type { DiscoveryState } from '../../../../shared/contracts/discovery/discovery-state.ts';
import { AppModal } from '../../../core/controls/dialogs/app-modal.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { readStored, writeStored } from '../../../core/session/page-storage.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';

type Props = { state: DiscoveryState | undefined; isShown: boolean };

/** Remembers the end that was shown last, so that none is shown twice, even after a reload. */
const toldKey = 'vostrel:exploration-end-told';

/** Says that an exploration has ended without an error, as soon as its page is open. */
export function FinishedNotice({ state, isShown }: Props) {
  const scope = useDesktopScope();
  const { t } = useTranslation();
  const [outcome, setOutcome] = useState<DiscoveryState['outcome']>(null);
  const [isOpen, setIsOpen] = useState(false);

  const { projectId, runId, errorCode } = state ?? {};
  const ended = isShown && runId && !errorCode ? (state?.outcome ?? null) : null;
  const key = ended && JSON.stringify([scope.serverUrl, scope.userId, projectId, runId, ended]);
  useEffect(() => {
    if (!key || readStored(toldKey) === key) return;
    writeStored(toldKey, key);
    setOutcome(ended);
    setIsOpen(true);
  }, [key, ended]);

  const close = () => setIsOpen(false);
  const isPartial = outcome === 'PARTIAL';
  return (
    <AppModal
      opened={isOpen && isShown}
      onClose={close}
      title={outcome && t(`appDiscovery.ui.${isPartial ? 'FINISHED' : outcome}`)}
    >
      <Stack gap="sm">
        <Text size="sm">
          {isPartial && `${t('appDiscovery.ui.partialFinishedHelp')} `}
          {t('appDiscovery.ui.finishedHelp')}
        </Text>
        <Group justify="flex-end">
          <Button data-autofocus onClick={close}>
            {t('common.close')}
          </Button>
        </Group>
      </Stack>
    </AppModal>
  );
}
