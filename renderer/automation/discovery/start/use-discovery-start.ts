import { useEffect, useRef, useState } from 'react';
import { DiscoveryContractError } from '../../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DiscoverySelection } from '../../../../shared/contracts/discovery/discovery-selection.ts';
import { AutomationConsentCancelledError } from '../../../core/data/computer/ask-automation-consent.ts';
import { announceDeviceInventoryChange } from '../../../core/data/computer/device-inventory-event.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { RequestFailure } from '../../../core/transport/request-failure.ts';
import { useEngineInstallation } from '../../devices/engine/use-engine-installation.tsx';
import type { DiscoveryWorker } from '../use-discovery-worker.ts';
import { beginDiscovery, type PreparationStep, type StartChoice } from './begin-discovery.ts';
import type { DiscoveryTargets } from './use-discovery-targets.ts';

type Options = {
  worker: DiscoveryWorker;
  bootDevice: DiscoveryTargets['bootDevice'];
  /**
   * Names what is to be explored, and where. A change ends a start that is being prepared; a moment in which nobody
   * knows does not.
   */
  basis: string | undefined;
  /** Called with `sent` when the request had been sent. */
  onFailure: (error: unknown, choice: StartChoice, sent?: DiscoverySelection) => void;
};

/** Starts one exploration at a time, and tells how far its preparation is. */
export function useDiscoveryStart({ worker, bootDevice, basis, onFailure }: Options) {
  const { language } = useTranslation();
  const { installEngine, installationDialog } = useEngineInstallation('exploration');
  const [step, setStep] = useState<PreparationStep>();
  const [isStarting, setIsStarting] = useState(false);
  const isBusy = useRef(false);
  /** Aborts the preparation; undefined once the start was sent, which cannot be taken back here. */
  const preparation = useRef<AbortController>(undefined);
  const lastBasis = useRef(basis);
  useEffect(() => {
    if (basis === undefined) return;
    // The user may be looking at the consent question, so he has to hear of it.
    if (lastBasis.current !== basis)
      preparation.current?.abort(new DiscoveryContractError('VERSION_CONFLICT'));
    lastBasis.current = basis;
  }, [basis]);
  useEffect(() => () => preparation.current?.abort(), []);

  async function start(choice: StartChoice): Promise<void> {
    const controller = new AbortController();
    const { signal } = controller;
    preparation.current = controller;
    let sent: DiscoverySelection | undefined;
    try {
      await beginDiscovery(choice, language, {
        signal,
        onStep: setStep,
        installEngine,
        async readState() {
          const { data, error } = await worker.state.refetch();
          if (error || !data) throw error ?? new DiscoveryContractError('ACTION_UNKNOWN');
          return data;
        },
        async bootDevice(id) {
          const device = await bootDevice(id).catch(() => {
            throw new RequestFailure('Device not started', {
              status: 409,
              data: { messageKey: 'deviceSelect.failed' },
            });
          });
          announceDeviceInventoryChange();
          return device;
        },
        send(request) {
          preparation.current = undefined;
          sent = request.selection;
          return worker.start.mutateAsync(request);
        },
      });
    } catch (error) {
      const hasLeft = signal.aborted && !(signal.reason instanceof DiscoveryContractError);
      if (!hasLeft && !(error instanceof AutomationConsentCancelledError))
        onFailure(signal.aborted ? signal.reason : error, choice, sent);
    }
    void worker.state.refetch();
  }

  return {
    step,
    isStarting,
    installationDialog,
    begin(choice: StartChoice) {
      if (isBusy.current) return;
      isBusy.current = true;
      setIsStarting(true);
      void start(choice).finally(() => {
        isBusy.current = false;
        setIsStarting(false);
        setStep(undefined);
      });
    },
  };
}
