import { useState } from 'react';
import type { AgentDevice } from '../../core/data/mobile-runs/mobile-run-records.ts';
import type { PreparedRun, SelectedRun } from '../../core/data/mobile-runs/run-requests.ts';
import type { Leave } from './use-leaving.ts';
import type { ShellNavigation } from './use-shell-navigation.ts';
import type { ShellMoves } from './use-shell-state.ts';

type RunnerRequest = {
  projectId: string;
  runner: { id: string; name: string };
  platform: AgentDevice['platform'];
};

type RunRequests = {
  /** What the run panel was last asked to show: either a run or a target. */
  selectedRun?: SelectedRun;
  target?: PreparedRun;
  /** The device that the user chose last, for whatever runs next. */
  preferredDeviceKey?: string;
  /** A test case that waits for its device. */
  testCase?: { projectId: string; testCaseId: string };
  /** A test case whose scenario the editor shall open, and the version of it that the user looks at. */
  scenario?: { projectId: string; testCaseId: string; versionId?: string };
  /** A runner whose records shall all run. */
  runner?: RunnerRequest;
};

type Options = {
  /** The current one. */
  projectId: string;
  moves: ShellMoves;
  leave: Leave;
  navigation: ShellNavigation;
};

/** What the screens ask to be run, and the ways from there to the run panel and back. */
export function useRunRequests({ projectId: currentProjectId, moves, leave, navigation }: Options) {
  const [requests, setRequests] = useState<RunRequests>({});
  const ask = (news: RunRequests) => setRequests((before) => ({ ...before, ...news }));
  const newRequest = () => ({ requestId: crypto.randomUUID() });

  return {
    ...requests,
    preferDevice: (preferredDeviceKey: string) => ask({ preferredDeviceKey }),
    chooseDevice: (testCase: RunRequests['testCase']) => ask({ testCase }),
    askForScenario: (scenario: RunRequests['scenario']) => ask({ scenario }),
    chooseRunner: (runner: RunRequests['runner']) => ask({ runner }),

    openRun({ projectId, runId }: Omit<SelectedRun, 'requestId'>) {
      const isElsewhere = projectId !== currentProjectId;
      leave(isElsewhere ? 'project' : 'settings', () => {
        ask({ selectedRun: { projectId, runId, ...newRequest() }, target: undefined });
        if (isElsewhere) navigation.chooseProject(projectId, 'execution');
        else moves.report({ shellTab: 'execution' });
      });
    },

    runTestCase(deviceKey: string) {
      const { testCase } = requests;
      if (!testCase) return;
      ask({
        testCase: undefined,
        preferredDeviceKey: deviceKey,
        target: { ...testCase, deviceKey, ...newRequest() },
        selectedRun: undefined,
      });
      navigation.selectShellTab('execution');
    },

    startAnew: () => ask({ selectedRun: undefined, target: undefined }),

    backToTestCase() {
      const { target } = requests;
      if (!target) return;
      const { projectId, testCaseId: caseId } = target;
      leave('form', () => {
        if (projectId !== currentProjectId) navigation.chooseProject(projectId);
        moves.move({ shellTab: 'workspace', view: { tab: 'cases', target: '', caseId } });
      });
    },
  };
}
