import { ActionIcon, Text, Title } from '@mantine/core';
import { IconArrowLeft } from '@tabler/icons-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../language/use-translation.ts';
import { writtenLanguage } from '../../language/written-language.ts';
import './detail.css';

type Props = {
  title: ReactNode;
  /** The title only says where the page belongs; its heading stands below. */
  isPlace?: boolean;
  prefix?: ReactNode;
  badges?: ReactNode;
  description?: ReactNode;
  actions?: ReactNode;
  onBack: () => void;
  backDisabled?: boolean;
  className?: string;
  classNames?: { back?: string; prefix?: string; title?: string };
};

const part = (name: string, extra = '') => `vostrel-shared-detail-header__${name} ${extra}`.trimEnd();

/** The top of a detail page: the way back, what is shown, and what can be done with it. */
export function DetailHeader({
  title,
  isPlace = false,
  prefix,
  badges,
  description,
  actions,
  onBack,
  backDisabled = false,
  className = '',
  classNames = {},
}: Props) {
  const { t } = useTranslation();
  const titleProps = {
    className: part('title', classNames.title),
    lang: typeof title === 'string' ? writtenLanguage(title) : undefined,
  };
  return (
    <header className={`vostrel-shared-detail-header ${className}`.trimEnd()}>
      <div className={part('heading')}>
        <ActionIcon
          className={part('back', classNames.back)}
          variant="subtle"
          color="gray"
          size="lg"
          aria-label={t('common.back')}
          disabled={backDisabled}
          onClick={onBack}
        >
          <IconArrowLeft size={20} aria-hidden />
        </ActionIcon>
        <div className={part('text')}>
          <div className={part('title-row')}>
            {prefix && <span className={part('prefix', classNames.prefix)}>{prefix}</span>}
            {isPlace ? (
              <Text {...titleProps} fz="h3" lh="h3">
                {title}
              </Text>
            ) : (
              <Title {...titleProps} order={2} size="h3">
                {title}
              </Title>
            )}
            {badges}
          </div>
          {description && <div className={part('description')}>{description}</div>}
        </div>
      </div>
      {actions && <div className={part('actions')}>{actions}</div>}
    </header>
  );
}
