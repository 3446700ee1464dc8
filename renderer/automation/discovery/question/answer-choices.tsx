import { Button, Text, Title } from '@mantine/core';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { InteractionAction } from '../../../../shared/contracts/discovery/discovery-interaction.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';

type Choice = {
  action: InteractionAction;
  title: MessageKey;
  help: MessageKey;
  button: MessageKey;
  color?: string;
};

const choices: Choice[] = [
  {
    action: 'CONTINUE',
    title: 'appDiscovery.wait.continueTitle',
    help: 'appDiscovery.input.manualHelp',
    button: 'appDiscovery.input.continue',
  },
  {
    action: 'SKIP',
    title: 'appDiscovery.ui.skip',
    help: 'appDiscovery.wait.skipHelp',
    button: 'appDiscovery.ui.skip',
  },
  {
    action: 'STOP',
    title: 'appDiscovery.ui.end',
    help: 'appDiscovery.wait.stopHelp',
    button: 'appDiscovery.ui.end',
    color: 'red',
  },
];

type Props = { disabled: boolean; onChoose: (action: InteractionAction) => void };

/** What the user can do about a question: continue, skip it or end the exploration. */
export function AnswerChoices({ disabled, onChoose }: Props) {
  const { t } = useTranslation();
  return (
    <section className="vostrel-discovery-interaction__choices">
      <Title order={3} size="h5">
        {t('appDiscovery.wait.choices')}
      </Title>
      {choices.map(({ action, title, help, button, color }) => (
        <div key={action} className="vostrel-discovery-interaction__choice">
          <div>
            <Text size="sm" fw={600}>
              {t(title)}
            </Text>
            <Text size="xs" c="dimmed">
              {t(help)}
            </Text>
          </div>
          <Button
            variant={action === 'CONTINUE' ? 'filled' : 'light'}
            color={color}
            size="xs"
            disabled={disabled}
            onClick={() => onChoose(action)}
          >
            {t(button)}
          </Button>
        </div>
      ))}
    </section>
  );
}
