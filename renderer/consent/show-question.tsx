import { MantineProvider } from '@mantine/core';
import '@mantine/core/styles/baseline.layer.css';
import '@mantine/core/styles/default-css-variables.layer.css';
import '@mantine/core/styles/global.layer.css';
import '@mantine/core/styles/UnstyledButton.layer.css';
import '@mantine/core/styles/Button.layer.css';
import '@mantine/core/styles/CloseButton.layer.css';
import '@mantine/core/styles/InlineInput.layer.css';
import '@mantine/core/styles/Checkbox.layer.css';
import type { ComponentType } from 'react';
import { createRoot } from 'react-dom/client';
import type { ConsentBridge, ConsentDecision } from '../../shared/contracts/channels/consent-bridge.ts';
import type { Language } from '../../shared/contracts/primitives.ts';
import '../core/theme/page.css';
import { resolveCssVariables, theme } from '../core/theme/theme.ts';

export type Answer = Omit<ConsentDecision, 'id'>;

export type QuestionProps<Details> = { details: Details; onAnswer: (answer: Answer) => void };

/** Shows the question of this window. If it can't be read from the main process, the window closes. */
export async function showQuestion<Details>(
  bridge: ConsentBridge<Details>,
  languageOf: (details: Details) => Language,
  Question: ComponentType<QuestionProps<Details>>,
): Promise<void> {
  const details = await bridge.read().catch(() => window.close());
  if (!details) return;
  document.documentElement.lang = languageOf(details);
  const answer = ({ checked, approved }: Answer) => {
    bridge.decide({ id: details.id, checked, approved }).catch(() => window.close());
  };
  createRoot(document.getElementById('root') as HTMLElement).render(
    <MantineProvider theme={theme} cssVariablesResolver={resolveCssVariables} defaultColorScheme="auto">
      <Question details={details} onAnswer={answer} />
    </MantineProvider>,
  );
}
