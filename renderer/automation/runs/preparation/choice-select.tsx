import type { ComponentProps } from 'react';
import { ChoiceSelect as AnyChoiceSelect } from '../../choices/choice-select.tsx';

type Props = Omit<ComponentProps<typeof AnyChoiceSelect>, 'element' | 'withAsterisk'> & { name: string };

/** One of the choices that make up a run, which needs them all. */
export const ChoiceSelect = ({ name, ...select }: Props) => (
  <AnyChoiceSelect {...select} element={`vostrel-desktop-exec__${name}`} withAsterisk />
);
