/*
 * Lays out the last look before a model is asked to work: how many designs and existing
 * connections there are and which model was chosen. It holds no state and sends nothing itself;
 * both buttons hand the decision back to the caller through its callbacks.
 */
import { Alert, Button, Text, Title } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  /**
   * Has to be at least 2 for the generate button to work, as a connection needs two ends: 1 leaves
   * it disabled, 2 enables it.
   */
  designCount: number;
  existingCount: number;
  model: string;
  onBack: () => void;
  onGenerate: () => void;
};

export function AiConnectionConfirmation({ designCount, existingCount, model, onBack, onGenerate }: Props) {
  const { t } = useTranslation();
  return (
    <div className="vostrel-ai-connection__card">
      <Title order={3} size="h4">
        {t('designs.aiConnection.confirmTitle')}
      </Title>
      <Text size="sm">{t('designs.aiConnection.confirmDescription')}</Text>
      <ul className="vostrel-ai-connection__figures">
        <li>{t('designs.aiConnection.designCount', { count: designCount })}</li>
        <li>{t('designs.aiConnection.existingCount', { count: existingCount })}</li>
        <li>
          {t('designs.aiConnection.model')}: {model}
        </li>
      </ul>
      <Alert color="blue">{t('designs.aiConnection.applyNotice')}</Alert>
      <div className="vostrel-ai-connection__actions">
        <Button variant="default" onClick={onBack}>
          {t('designs.aiConnection.step.backToSetup')}
        </Button>
        <Button disabled={designCount < 2} onClick={onGenerate}>
          {t('designs.aiConnection.generate')}
        </Button>
      </div>
    </div>
  );
}
