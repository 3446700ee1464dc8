import type { ComponentProps } from 'react';
import { ChoiceSelect } from '../../choices/choice-select.tsx';

type Props = Omit<ComponentProps<typeof ChoiceSelect>, 'element' | 'withAsterisk'> & { name: string };

/** One of the choices that make up a run, which needs them all. */
export const PreparationSelect = ({ name, ...select }: Props) => (
  <ChoiceSelect {...select} element={`vostrel-desktop-exec__${name}`} withAsterisk />
);
