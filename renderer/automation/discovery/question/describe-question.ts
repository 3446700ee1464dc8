import type { DiscoveryQuestion } from '../../../../shared/contracts/discovery/discovery-state.ts';
import type { Translate } from '../../../core/language/use-translation.ts';

/** Why the exploration waits, in the AI's words if there are any. */
export const describeQuestion = (t: Translate, { prompt, promptKey, category }: DiscoveryQuestion): string =>
  prompt ?? t(promptKey ?? `appDiscovery.ui.waiting.${category}`);
