/*
 * Asks for a pairing code whenever the dialog opens, follows what becomes of it and counts down
 * the time that is left. The answer of the create call is shown first, and the followed state
 * replaces it as soon as there is one. A timer refreshes the time once a second while the dialog
 * is open. A new code and the cancel button both revoke the present pairing first, if its status
 * still allows that. The other ways of closing just call onClose and leave the pairing as it is.
 */
import { Button, Text } from '@mantine/core';
import { useInterval } from '@mantine/hooks';
import { useEffect, useState } from 'react';
import { serviceNow } from '../../../shared/contracts/service-time.ts';
import { AppModal } from '../../core/controls/dialogs/app-modal.tsx';
import { WORKSPACE_MODAL_CLASSES } from '../../core/controls/dialogs/confirm.tsx';
import { useCopy } from '../../core/controls/use-copy.ts';
import {
  REVOCABLE_PAIRING_STATUSES,
  useCreateFigmaPluginPairing,
  useFigmaPluginPairing,
  useRevokeFigmaPluginPairing,
} from '../../core/data/designs/figma-plugin.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { formatCountdown, secondsLeft } from './pairing-figures.ts';
import { PairingStatus } from './pairing-status.tsx';
import { PluginGuide } from './plugin-guide.tsx';
import './figma-plugin.css';

type Props = { projectId: string; opened: boolean; onClose: () => void };

/** Shows the code by which the design tool's plug-in finds this project, and how its upload gets on. */
export function FigmaPluginExportModal({ projectId, opened, onClose }: Props) {
  const { t } = useTranslation();
  const { copy, isCopied } = useCopy(1500);
  // The time is the service's and not taken from the device directly, since it is compared with
  // end times that the service has set.
  const [now, setNow] = useState(serviceNow);
  const {
    mutate: create,
    reset: forget,
    data: created,
    isPending,
    isError,
  } = useCreateFigmaPluginPairing(projectId);
  const revocation = useRevokeFigmaPluginPairing(projectId);
  const { data: followed } = useFigmaPluginPairing(projectId, created?.id ?? '');
  // Without a created code there is no pairing, whatever the query may still hold. After a reset
  // the dialog thus starts out empty.
  const pairing = created && (followed ?? created);
  const isRevocable = pairing !== undefined && REVOCABLE_PAIRING_STATUSES.includes(pairing.status);
  // A new code takes two calls, the revocation and the creation, and its button shows as loading
  // during both.
  const isBusy = isPending || revocation.isPending;

  // Each opening gets a new code; one that arrives after the dialog was closed is dropped.
  useEffect(() => {
    // The effect relies on create and forget staying the same functions, as a new one would lead
    // to another code while the dialog is open.
    if (!opened) return;
    create();
    return forget;
  }, [opened, create, forget]);
  const { start, stop } = useInterval(() => setNow(serviceNow()), 1000);
  // The cleanup stops the timer both on closing and when the component goes away.
  useEffect(() => {
    if (opened) start();
    return stop;
  }, [opened, start, stop]);

  // If this fails the user has been told, and the old code expires by itself.
  const revoke = async () => {
    // Once the pairing has ended there is nothing to revoke, and the callers go on at once.
    if (isRevocable) await awaitSuccess(revocation.mutateAsync(pairing.id));
  };
  // The revocation has to come first: create replaces the data from which the id of the old
  // pairing is taken.
  const regenerate = async () => {
    await revoke();
    create();
  };
  const cancel = async () => {
    await revoke();
    onClose();
  };

  // Worked out anew with each tick. The text turns red from 60 seconds on, so 61 is still dimmed.
  const left = secondsLeft(pairing, now);
  return (
    <AppModal
      opened={opened}
      onClose={onClose}
      title={t('figmaPlugin.title')}
      centered
      size="lg"
      classNames={WORKSPACE_MODAL_CLASSES}
    >
      <div className="vostrel-figma-plugin">
        <PluginGuide />
        <div className="vostrel-figma-plugin__code-box">
          <Text size="sm">{t('figmaPlugin.codeLabel')}</Text>
          {/* A second Enter on the menu must not close the dialog, so no button has the first focus. */}
          <output className="vostrel-figma-plugin__code" tabIndex={-1} data-autofocus>
            {created?.code ?? (isError ? '–' : t('common.loading'))}
          </output>
          <div className="vostrel-figma-plugin__row">
            <Button disabled={!created} onClick={() => created && copy(created.code)}>
              {t(isCopied ? 'figmaPlugin.copied' : 'figmaPlugin.copy')}
            </Button>
            <Button variant="default" loading={isBusy} onClick={regenerate}>
              {t('figmaPlugin.regenerate')}
            </Button>
          </div>
          <Text size="sm" c={left <= 60 ? 'red' : 'dimmed'}>
            {t('figmaPlugin.expires', { time: formatCountdown(left) })}
          </Text>
        </div>
        {pairing && <PairingStatus pairing={pairing} />}
        <div className="vostrel-figma-plugin__footer">
          <Button
            variant="light"
            color="red"
            disabled={!isRevocable}
            loading={revocation.isPending}
            onClick={cancel}
          >
            {t('figmaPlugin.cancel')}
          </Button>
          <Button variant="default" onClick={onClose}>
            {t(pairing?.status === 'COMPLETED' ? 'figmaPlugin.viewCanvas' : 'common.close')}
          </Button>
        </div>
      </div>
    </AppModal>
  );
}
