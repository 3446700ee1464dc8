import { useConfirmDiscard } from '../../core/controls/dialogs/confirm-discard.tsx';
import type { ShellMoves, ShellState } from './use-shell-state.ts';

/**
 * What the user leaves: only the settings, the open form as well, also the half-typed title in the header, or with the
 * session everything.
 */
type Departure = 'settings' | 'form' | 'project' | 'history' | 'session';

const messageClasses = {
  registration: 'vostrel-desktop-project-discard__message',
  case: 'vostrel-desktop-case-discard__message',
  design: 'vostrel-desktop-design-create__discard-message',
  project: 'vostrel-desktop-project-discard__message',
  session: 'vostrel-desktop-project-discard__message',
  settings: 'vostrel-desktop-settings__discard-message',
  history: 'vostrel-desktop-history__discard-message',
};

export type Leave = (departure: Departure, step: () => void) => void;

/**
 * Takes a step that ends a form, after asking when typed text would be lost. While a form is being saved, nothing
 * happens.
 */
export function useLeaving(state: ShellState, { report }: ShellMoves): Leave {
  const confirmDiscard = useConfirmDiscard();
  const { form, isSettingsDirty, isFormDirty, isTitleDirty, isToolDirty, isSaving, discardedTitles } = state;

  return (departure, step) => {
    const losesForm = departure !== 'settings' && isFormDirty;
    const losesTitle = departure !== 'settings' && departure !== 'form' && isTitleDirty;
    const losesTool = departure === 'session' && isToolDirty;
    if (state.isInTransition || (departure !== 'settings' && isSaving)) return;
    if (!isSettingsDirty && !losesForm && !losesTitle && !losesTool) {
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
