import { useConfirmDiscard } from '../../controls/confirm-discard.tsx';
import type { WorkspaceMoves, WorkspaceState } from './use-workspace-state.ts';

/** What is left: the open form alone, or with it the half-typed title in the header. */
export type Departure = 'form' | 'project' | 'history';

const messageClasses = {
  registration: 'vostrel-desktop-project-discard__message',
  case: 'vostrel-desktop-case-discard__message',
  design: 'vostrel-desktop-design-create__discard-message',
  project: 'vostrel-desktop-project-discard__message',
  history: 'vostrel-desktop-history__discard-message',
};

export type Leave = (departure: Departure, step: () => void) => void;

/** Takes a step that ends a form, after asking when typed text would be lost. Nothing is left while it is saved. */
export function useLeaving(state: WorkspaceState, { report }: WorkspaceMoves): Leave {
  const confirmDiscard = useConfirmDiscard();
  const { form, isFormDirty, isTitleDirty, isSaving, discardedTitles } = state;

  return (departure, step) => {
    const losesTitle = departure !== 'form' && isTitleDirty;
    if (isSaving) return;
    if (!isFormDirty && !losesTitle) {
      step();
      return;
    }
    confirmDiscard({
      messageClass: messageClasses[departure === 'form' ? (form?.kind ?? 'design') : departure],
      onDiscard: () => {
        if (losesTitle) report({ isTitleDirty: false, discardedTitles: discardedTitles + 1 });
        step();
      },
    });
  };
}
