import { Button, Text } from '@mantine/core';
import { useState } from 'react';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { InheritanceForm, type InheritanceFormProps } from './inheritance-form.tsx';

type Props = Omit<InheritanceFormProps, 'onClose'> & { onOpen: () => void };

/** Selects a version because of an earlier review, if the service proves that both versions run the same. */
export function ValidationInheritanceConfirm({ onOpen, ...form }: Props) {
  const { t } = useTranslation();
  const [isOpen, setIsOpen] = useState(false);
  const open = () => {
    setIsOpen(true);
    onOpen();
  };
  return (
    <div className="vostrel-desktop-validation-inheritance">
      <Text size="sm">{t('scenarioInheritance.notice')}</Text>
      {isOpen ? (
        <InheritanceForm {...form} onClose={() => setIsOpen(false)} />
      ) : (
        <Button variant="default" size="xs" onClick={open}>
          {t('scenarioInheritance.open')}
        </Button>
      )}
    </div>
  );
}
