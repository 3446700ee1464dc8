import { useCallback, useRef, useState } from 'react';
import type { TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';
import { useKeptWork } from '../../core/session/kept-work.ts';
import { hasOpenWork } from '../../core/session/open-work.ts';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';
import type { DesktopScope } from '../../core/transport/desktop-scope.ts';
import type { RegistrationPreview } from '../../project/identity/registration-preview.ts';
import { type DesktopProjectView, loadLastProject, loadProjectView } from './project-view.ts';
import type { DesktopShellTab } from './shell-tab.ts';

/** A form that stands in the place of a project's screens. A new test case has no record yet. */
export type OpenForm = { kind: 'registration' } | CaseForm;

export type CaseForm = {
  kind: 'case';
  testCase?: TestCaseDetail;
  /** The screen that led to the form, with the test case open on it: there the user comes back. */
  origin?: Pick<DesktopProjectView, 'tab' | 'target' | 'caseId' | 'workspaceCaseId'>;
};

export type ShellState = {
  shellTab: DesktopShellTab;
  /** Empty while there is none. */
  projectId: string;
  view: DesktopProjectView;
  form: OpenForm | null;
  /** Reported by the open form, and by those pages of the project that hold forms. */
  isFormDirty: boolean;
  /** Reported by the application's settings, which stand in front of the forms. */
  isSettingsDirty: boolean;
  /** Reported by the tools whose forms outlast everything but the session. */
  isToolDirty: boolean;
  isSaving: boolean;
  /** An exploration is being started or stopped; its page has to stay until that has ended. */
  isInTransition: boolean;
  isTitleDirty: boolean;
  /** Counts the half-typed titles that were given up; each time the title's form starts anew. */
  discardedTitles: number;
  registrationPreview: RegistrationPreview | null;
  areToolsOpen: boolean;
  caseLoadError: unknown;
};

type Place = Pick<ShellState, 'shellTab' | 'projectId' | 'view' | 'form'>;

type Move = Partial<Omit<Place, 'view'>> & {
  view?: Partial<DesktopProjectView>;
};

export type ShellMoves = {
  /** Goes to another place, which ends the open form unless the move names one. */
  move: (to: Move) => void;
  /** Changes the selection without going to another place. */
  select: (selection: Partial<DesktopProjectView>) => void;
  report: (news: Partial<Omit<ShellState, 'projectId' | 'view' | 'form'>>) => void;
  /**
   * Begins to prepare a move. The returned function tells whether the user still waits for it: any later move
   * replaces it, and so does opening or closing a test case or beginning to write.
   */
  prepare: () => () => boolean;
};

const noForm = { form: null, isFormDirty: false, isSaving: false, caseLoadError: null };

/** Where the user is. The functions that change it stay the same for as long as the session lasts. */
export function useShellState(): [ShellState, ShellMoves] {
  const scope = useDesktopScope();
  // A user who lost the session while typing goes on in the same place.
  const readPlace = (): Place | undefined => {
    const { shellTab, projectId, view, form } = state;
    return hasOpenWork() ? { shellTab, projectId, view, form } : undefined;
  };
  const kept = useKeptWork('workspace', readPlace, false);
  const [state, setState] = useState<ShellState>(() => {
    const projectId = loadLastProject(scope);
    return {
      shellTab: 'workspace',
      projectId,
      view: openingView(scope, projectId),
      isSettingsDirty: false,
      isToolDirty: false,
      isInTransition: false,
      isTitleDirty: false,
      discardedTitles: 0,
      registrationPreview: null,
      areToolsOpen: false,
      ...noForm,
      ...kept,
    };
  });

  const latest = useRef(0);
  const prepare = useCallback(() => {
    latest.current += 1;
    const own = latest.current;
    return () => own === latest.current;
  }, []);
  const move = useCallback<ShellMoves['move']>((to) => {
    latest.current += 1;
    setState((from) => ({ ...from, ...noForm, ...to, view: { ...from.view, ...to.view } }));
  }, []);
  const select = useCallback<ShellMoves['select']>((selection) => {
    if ('caseId' in selection || 'workspaceCaseId' in selection) latest.current += 1;
    setState((from) => ({ ...from, view: { ...from.view, ...selection } }));
  }, []);
  const report = useCallback<ShellMoves['report']>((news) => {
    if (news.isFormDirty || news.isTitleDirty) latest.current += 1;
    setState((from) => ({ ...from, ...news }));
  }, []);
  return [state, { move, select, report, prepare }];
}

/** A project opens on its workspace with the selections of last time. */
export function openingView(scope: DesktopScope, projectId: string): DesktopProjectView {
  return { ...loadProjectView(scope, projectId), tab: 'workspace', target: '' };
}
