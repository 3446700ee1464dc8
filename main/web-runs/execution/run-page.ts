import type { Browser, Page } from 'playwright-core';
import type { WebScriptDefinition } from '../../../shared/contracts/web-runs/web-script.ts';
import { ObservationRegistry } from '../page/observation-registry.ts';
import { PageObserver } from '../page/page-observer.ts';
import { openGuardedPage, type PageRules } from './guarded-page.ts';
import { LoginWatch } from './login-watch.ts';
import { PageRequests } from './page-requests.ts';
import { PageStart } from './page-start.ts';

/** The page of a run with those who look at it. */
export type RunPage = {
  page: Page;
  requests: PageRequests;
  start: PageStart;
  registry: ObservationRegistry;
  observer: PageObserver;
  login: LoginWatch;
};

export async function openRunPage(
  browser: Browser,
  {
    definition,
    ...rules
  }: Omit<PageRules, 'actionTimeoutMs' | 'onNavigation'> & { definition: WebScriptDefinition },
): Promise<RunPage> {
  const { control } = rules;
  let runPage: RunPage | undefined;
  const onNavigation = () => runPage?.login.enterLogin();
  const { actionTimeoutMs } = definition.limits;
  const page = await openGuardedPage(browser, { ...rules, actionTimeoutMs, onNavigation });

  const registry = new ObservationRegistry(page);
  const assertCurrent: typeof control.assertAuthority = (purpose) => control.assertAuthority(purpose);
  const observer = new PageObserver({ page, context: page.context(), registry, assertCurrent });
  const credentialTargets = definition.steps.flatMap((step) =>
    step.action === 'fill' && step.value.kind === 'credential' ? [step.target] : [],
  );
  const login = new LoginWatch({
    page,
    privacy: observer.privacy,
    control,
    credentialTargets,
    actionTimeoutMs,
  });
  page.on('framenavigated', (frame) => {
    if (frame !== page.mainFrame()) return;
    registry.invalidate();
    onNavigation();
  });
  runPage = { page, requests: new PageRequests(page), start: new PageStart(page), registry, observer, login };
  return runPage;
}
