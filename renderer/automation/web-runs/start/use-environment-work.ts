import { useState } from 'react';
import type { WebEnvironment } from '../../../../shared/contracts/web-runs/web-environment.ts';
import { useKeptPlace } from '../../../core/session/kept-work.ts';

/** What the user does to environments from within the start dialog: one is registered, edited or disabled. */
export function useEnvironmentWork(recordId: string, onChosen: (environmentId: string) => void) {
  // As it was when its form opened: what somebody else changed since then must not be written over.
  const [edited, setEdited] = useKeptPlace<WebEnvironment | 'new' | null>(
    `edited environment ${recordId}`,
    null,
  );
  const [toDisable, setToDisable] = useState<WebEnvironment | null>(null);
  const [isDisabling, setIsDisabling] = useState(false);
  const [isChanged, setIsChanged] = useState(false);
  const [isBusy, setIsBusy] = useState(false);
  const leave = () => {
    setEdited(null);
    setIsDisabling(false);
  };
  return {
    isEditing: edited !== null,
    /** Nothing while a new one is registered. */
    initial: edited === 'new' || edited === null ? undefined : edited,
    toDisable,
    isDisabling,
    /** One was edited or disabled since the dialog opened. */
    isChanged,
    isBusy,
    setIsBusy,
    register: () => setEdited('new'),
    edit: (environment: WebEnvironment) => setEdited(environment),
    disable: (environment: WebEnvironment | undefined) => {
      setToDisable(environment ?? null);
      setIsDisabling(true);
    },
    leave,
    saved: (id: string) => {
      if (edited !== 'new') setIsChanged(true);
      leave();
      onChosen(id);
    },
    disabled: () => {
      setIsChanged(true);
      leave();
      onChosen('');
    },
  };
}
