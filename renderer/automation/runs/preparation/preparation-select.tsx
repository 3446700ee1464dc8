import type { ComponentProps } from 'react';
import { ChoiceSelect } from '../../choices/choice-select.tsx';

type Props = Omit<ComponentProps<typeof ChoiceSelect>, 'element' | 'withAsterisk'> & { name: string };

/** One of the choices for a run, all of which are required. */
export const PreparationSelect = ({ name, ...select }: Props) => (
  <ChoiceSelect {...select} element={`vostrel-desktop-exec__${name}`} withAsterisk />
);
