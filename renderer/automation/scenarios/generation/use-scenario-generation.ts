import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import { useCachedState } from '../../../core/data/cached-state.ts';
import { useDevices } from '../../../core/data/computer/use-devices.ts';
import type { MobileApp } from '../../../core/data/mobile-apps/mobile-app.ts';
import type { ScenarioVersion } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { useModelProbe } from '../../../core/data/model-probes/use-model-probe.ts';
import { desktopQueryKeys } from '../../../core/data/query-keys.ts';
import { useGenerationCapabilities } from '../../../core/data/scenario-authoring/generation-capabilities.ts';
import { useScenarioGenerations } from '../../../core/data/scenario-authoring/use-scenario-generations.ts';
import { useReportedFlag } from '../../../core/forms/use-reported-flag.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { useEngineInstallation } from '../../devices/engine/use-engine-installation.tsx';
import type { SentRequest } from './generation-request.ts';
import { useScreenCollection } from './use-screen-collection.ts';

export type ScenarioGenerationProps = {
  /** The user may only look at scenarios here. */
  isReadOnly?: boolean;
  projectId: string;
  testCaseId: string;
  app: MobileApp;
  /** Whether the user may have scenarios written now. */
  enabled: boolean;
  /** What has to end in the editor first. */
  refusal: MessageKey | undefined;
  /** Whether this computer serves the project. */
  agentReady: boolean;
  onBusyChange: (isBusy: boolean) => void;
  onAccepted: (version: ScenarioVersion) => void;
};

/** What the user has chosen and sent; it is still there when the panel opens again. */
type Choices = {
  deviceId: string | null;
  /** The collected screens to write from. */
  mappingRef: string | null;
  /** The candidate on screen; empty for none. */
  generationId: string;
  sent?: SentRequest;
  /** What the last accepted candidate was saved as. */
  saved?: { generationId: string; versionNumber: number };
};

/** The state of the generation panel, from the first collected screen to the accepted scenario. */
export function useScenarioGeneration(props: ScenarioGenerationProps) {
  const scope = useDesktopScope();
  const { devices } = useDevices();
  const { projectId, testCaseId, app, enabled, refusal } = props;
  const [choices, choose] = useCachedState<Choices>(
    [...desktopQueryKeys.project(scope, projectId), 'generation-choices', testCaseId, app.id],
    { deviceId: null, mappingRef: null, generationId: '' },
  );
  const capabilities = useGenerationCapabilities(projectId, { enabled });
  const isSupported = capabilities.data?.enabled === true && app.platform === 'ANDROID';

  const { installEngine, installationDialog } = useEngineInstallation('capture');
  const collection = useScreenCollection(app, installEngine, async (mappingRef) => {
    await setup.refetch();
    choose({ mappingRef, generationId: '' });
  });
  const probing = useModelProbe(projectId);
  const { setup, candidate, generate, isGenerating, accept } = useScenarioGenerations(
    projectId,
    testCaseId,
    choices.generationId,
    enabled && isSupported,
  );
  const isBusy = collection.isBusy || probing.isProbing || isGenerating || accept.isPending;
  useReportedFlag(isBusy, props.onBusyChange);

  const mappings = setup.data?.mappings.filter(({ appId }) => appId === app.id) ?? [];
  const mapping = mappings.find(({ id }) => id === choices.mappingRef);

  return {
    ...props,
    devices: devices.filter(({ platform, status }) => platform === 'android' && status === 'READY'),
    choices,
    choose,
    capabilities,
    isSupported,
    collection,
    /** Adds a screen to the chosen collection, or begins a new one. */
    collect: (device: DeviceInfo) => collection.collect(device, mapping?.id ?? null),
    installationDialog,
    probing,
    setup,
    candidate,
    generate,
    isGenerating,
    accept,
    isBusy,
    isLocked: refusal !== undefined || isBusy || !enabled,
    mappings,
    mapping,
  };
}

export type ScenarioGenerationWork = ReturnType<typeof useScenarioGeneration>;
