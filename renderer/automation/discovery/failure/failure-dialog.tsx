import { Button, Collapse, Group, Stack, Text } from '@mantine/core';
import { useDisclosure } from '@mantine/hooks';
import { IconChevronDown, IconChevronRight } from '@tabler/icons-react';
import { useId } from 'react';
import { DISCOVERY_ERRORS } from '../../../../shared/contracts/discovery/discovery-errors.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { AppModal } from '../../../core/controls/dialogs/app-modal.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { failureCode } from './failure-code.ts';
import { FailureDetails } from './failure-details.tsx';
import { isSilence, reasonOfSilence } from './is-silence.ts';

type Props = {
  opened: boolean;
  error: unknown;
  platform: MobilePlatform | undefined;
  onClose: () => void;
  /** Present while there is something to read again. */
  onRetry: (() => void) | undefined;
  isRetrying: boolean;
  /** Whether a retry has to wait. */
  isBusy: boolean;
};

/** Says that something went wrong, and shows the details on request. */
export function FailureDialog({ opened, error, platform, onClose, onRetry, isRetrying, isBusy }: Props) {
  const { t } = useTranslation();
  return (
    <AppModal opened={opened} onClose={onClose} title={t('common.error')}>
      <Stack gap="sm">
        {isSilence(error) ? (
          // What the user wanted was not done, but whatever runs goes on.
          <Text>{t(reasonOfSilence(error))}</Text>
        ) : (
          <>
            <Text fw={600}>{t('discoveryError.message')}</Text>
            <Text size="sm">{t(helpOf(error))}</Text>
          </>
        )}
        {/* Mounted anew with each opening of the dialog, so the details begin closed. */}
        <DetailsSection>
          <FailureDetails error={error} platform={platform} />
        </DetailsSection>
        <Group gap="xs" justify="flex-end">
          {onRetry && (
            <Button variant="default" loading={isRetrying} disabled={isBusy} onClick={onRetry}>
              {t('appDiscovery.ui.retry')}
            </Button>
          )}
          <Button data-autofocus onClick={onClose}>
            {t('common.close')}
          </Button>
        </Group>
      </Stack>
    </AppModal>
  );
}

/** The general help advises to wait, but other work keeps the device until the user ends it. */
function helpOf(error: unknown) {
  const code = failureCode(error);
  const isInUse = code === 'DEVICE_BUSY' || code === 'APPIUM_UNAVAILABLE';
  return isInUse ? DISCOVERY_ERRORS[code] : 'discoveryError.help';
}

function DetailsSection({ children }: { children: React.ReactNode }) {
  const { t } = useTranslation();
  const [isOpen, { toggle }] = useDisclosure();
  const id = useId();
  const Chevron = isOpen ? IconChevronDown : IconChevronRight;
  return (
    <div>
      <Button
        variant="subtle"
        color="gray"
        size="compact-sm"
        leftSection={<Chevron size={16} aria-hidden />}
        aria-expanded={isOpen}
        aria-controls={id}
        onClick={toggle}
      >
        {t('discoveryError.details')}
      </Button>
      <Collapse expanded={isOpen} id={id}>
        {children}
      </Collapse>
    </div>
  );
}
