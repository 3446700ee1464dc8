/*
 * Gives the single and the multiple select the same id, label and placeholder, then passes the
 * caller's props to the one that `multiple` chooses. Those props are spread last, so a caller's
 * own label or placeholder wins.
 */
import { useId } from 'react';
import { useTranslation } from '../../language/use-translation.ts';
import { MultiplePlatformSelect, type MultiplePlatformSelectProps } from './multiple-platform-select.tsx';
import './platform-select.css';
import { SinglePlatformSelect, type SinglePlatformSelectProps } from './single-platform-select.tsx';

type Props =
  ({ multiple?: false } & SinglePlatformSelectProps) | ({ multiple: true } & MultiplePlatformSelectProps);

/** Picks one platform or, with `multiple`, several in the order in which they are wanted. */
export function PlatformSelect(props: Props) {
  const { t } = useTranslation();
  const id = `vostrel-platform-${useId()}`;
  const texts = {
    id,
    label: t('executionTargets.platform'),
    placeholder: t('executionTargets.choosePlatform'),
  };
  // Checked on `props` itself, as that narrows the union to the matching `value` and `onChange`.
  if (props.multiple) {
    const { multiple: _, ...input } = props;
    return <MultiplePlatformSelect {...texts} {...input} />;
  }
  const { multiple: _, ...input } = props;
  return <SinglePlatformSelect {...texts} {...input} />;
}
