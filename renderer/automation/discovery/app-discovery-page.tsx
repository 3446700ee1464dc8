import { Text } from '@mantine/core';
import { useId } from 'react';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { type Translate, useTranslation } from '../../core/language/use-translation.ts';
import { useRunFocus } from '../runs/followed/use-run-focus.ts';
import { useRunNews } from '../runs/followed/use-run-news.ts';
import './app-discovery.css';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { AvailabilityNotice } from './availability-notice.tsx';
import { DiscoveryToolbar } from './discovery-toolbar.tsx';
import { ExploredElsewhere } from './explored-elsewhere.tsx';
import { FailureDialog } from './failure/failure-dialog.tsx';
import { LiveRun } from './live/live-run.tsx';
import { FinishedNotice } from './outcome/finished-notice.tsx';
import { FinishedRun } from './outcome/finished-run.tsx';
import { ServiceNotice } from './service-notice.tsx';
import { AppCheckDialog } from './start/app-check-dialog.tsx';
import { DiscoveryStartForm } from './start/discovery-start-form.tsx';
import { PreparationDialog } from './start/preparation-dialog.tsx';
import { StopSettings } from './stop-settings.tsx';
import { type DiscoveryPage, type DiscoveryPageProps, useDiscoveryPage } from './use-discovery-page.ts';

type Props = DiscoveryPageProps & {
  /** Called with true while an exploration is being started or stopped, when the user should not leave the page. */
  onTransitionChange: (isTransitioning: boolean) => void;
};

/** Has the AI explore the project's app on a device of this computer, and follows it. */
export function AppDiscoveryPage({ onTransitionChange, ...props }: Props) {
  const { t } = useTranslation();
  const page = useDiscoveryPage(props);
  const titleId = useId();
  const root = useRunFocus(page.phase, false);
  useRunNews(newsOf(t, page), props.isActive);
  useReportedFlag(page.isTransitioning, onTransitionChange);
  // During a run, the description goes below the device's screen.
  const description = (
    <Text size="sm" c="dimmed">
      {t('appDiscovery.ui.description')}
    </Text>
  );
  return (
    <article ref={root} tabIndex={-1} aria-labelledby={titleId} className="vostrel-app-discovery-page">
      <DiscoveryToolbar page={page} titleId={titleId} />
      {!page.isLive && description}
      <ServiceNotice page={page} />
      {page.availability.data && <AvailabilityNotice availability={page.availability.data} />}
      <PageBody {...props} page={page} />
      {page.isLive && description}
      <PageDialogs {...props} page={page} />
    </article>
  );
}

/** What no dialog tells: questions, failures and most ends open one. */
function newsOf(t: Translate, { phase, state, isLive, isFinished }: DiscoveryPage): string | undefined {
  const isQuietEnd = isFinished && state?.outcome === 'PARTIAL' && Boolean(state.errorCode);
  return (isLive && phase !== 'WAITING_USER') || isQuietEnd ? t(`appDiscovery.ui.${phase}`) : undefined;
}

type PartProps = DiscoveryPageProps & { page: DiscoveryPage };

function PageBody({ projectId, isActive, page }: PartProps) {
  const isOnline = useOnlineStatus();
  const { state, runId, permission, run, targets, worker, starting } = page;
  const isShown = isOnline && isActive;
  const isRefused = permission.rights?.canWrite === false;
  if (state && page.isLive) {
    if (!runId || isRefused) return null;
    return (
      <>
        <StopSettings page={page} />
        <LiveRun
          key={runId}
          projectId={projectId}
          runId={runId}
          state={state}
          worker={worker}
          run={run}
          isObserving={isShown && !worker.state.isError && !run.isError}
          canAnswer={permission.canWrite}
          onFailure={page.failure.report}
        />
      </>
    );
  }
  if (state && page.isFinished) {
    return <FinishedRun {...{ projectId, runId, state }} isReading={isShown} />;
  }
  if (state?.exploredElsewhere) return <ExploredElsewhere projectId={state.exploredElsewhere} />;
  return (
    <DiscoveryStartForm
      isShown={isShown}
      targets={targets}
      availability={page.availability.data}
      value={page.deviceValue}
      onChange={page.setDeviceValue}
      isReadOnly={isRefused}
      lacksPrerequisite={permission.rights !== undefined && targets.platforms.length === 0}
      isBlocked={!page.canWrite || !worker.state.isSuccess}
      isStarting={starting.isStarting}
      onStart={starting.begin}
    />
  );
}

function PageDialogs({ isActive, page }: PartProps) {
  const isOnline = useOnlineStatus();
  const { state, failure, standing, retrying, blockedApp, starting, isFinished } = page;
  return (
    <>
      <PreparationDialog step={isActive ? starting.step : undefined} />
      {starting.installationDialog}
      <AppCheckDialog
        opened={isActive && blockedApp?.isOpen === true}
        app={blockedApp}
        onClose={page.closeBlockedApp}
        onFailure={failure.report}
      />
      <FinishedNotice state={isFinished ? state : undefined} isShown={isOnline && isActive} />
      <FailureDialog
        opened={failure.isOpen}
        error={failure.error}
        platform={page.platform}
        onClose={failure.close}
        onRetry={standing.canRetry ? retrying.reload : undefined}
        isRetrying={retrying.isReloading}
        isBusy={page.isTransitioning}
      />
    </>
  );
}
