import { useRef, useState } from 'react';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { type DesignFormValues, type DesignValues, NO_DESIGN } from './design-form-values.ts';

type Options = {
  save: (design: DesignValues) => Promise<void>;
  readFields: () => DesignFormValues;
  show: (design: DesignValues) => void;
};

/**
 * Stores a design while the form already takes the next one. A design that is refused comes back into the form; what
 * has been typed meanwhile follows as soon as that one is stored.
 */
export function useDesignQueue({ save, readFields, show }: Options) {
  const [isSaving, setIsSaving] = useState(false);
  const running = useRef<Promise<boolean>>(undefined);
  const next = useRef(NO_DESIGN);

  async function store(design: DesignValues): Promise<boolean> {
    const following = next.current;
    next.current = NO_DESIGN;
    show(following);
    setIsSaving(true);
    const isStored = await awaitSuccess(save(design));
    running.current = undefined;
    setIsSaving(false);
    if (!isStored) {
      next.current = { ...following, ...readFields() };
      show(design);
    }
    return isStored;
  }

  /** Answers whether the form is free for the next design. */
  async function add(design: DesignValues): Promise<boolean> {
    if (running.current && !(await running.current)) return false;
    running.current = store(design);
    return true;
  }

  return { add, isSaving };
}
