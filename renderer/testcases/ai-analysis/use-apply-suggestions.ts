/*
 * Takes the chosen suggestions from the analysis, asks the user to confirm them and sends them off
 * to be applied. Success leads to a notification and clears the answer.
 */
import { notifications } from '@mantine/notifications';
import { useConfirm } from '../../core/controls/dialogs/confirm.tsx';
import { useApplyAiSceneMapping } from '../../core/data/ai-cases/apply-scene-mapping.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { useAnalysis } from './use-analysis.ts';

/** Links the chosen steps and designs, once the user has confirmed it. */
export function useApplySuggestions(projectId: string, analysis: ReturnType<typeof useAnalysis>) {
  const { result, chosenIds, choose, discard } = analysis;
  const { t } = useTranslation();
  const confirm = useConfirm();
  // Outdated suggestions lose their tick but stay in the list: with a, b and c chosen and b
  // outdated, a and c remain chosen.
  const { mutate, isPending } = useApplyAiSceneMapping(projectId, (outdated) =>
    choose(new Set([...chosenIds].filter((id) => !outdated.some((suggestion) => suggestion.id === id)))),
  );

  function ask(): void {
    // Only a mapping has suggestions to apply, and a second request must not start while one is
    // pending.
    if (result?.mode !== 'mapping' || isPending) return;
    const { expectedVersion, examined } = result;
    const suggestions = result.suggestions.filter(({ id }) => chosenIds.has(id));
    const count = suggestions.length;
    if (count === 0) return;
    confirm({
      title: t('testcases.aiAnalysis.mapping.confirmTitle'),
      message: t('testcases.aiAnalysis.mapping.confirmDescription', { count }),
      action: t('testcases.aiAnalysis.mapping.apply', { count }),
      color: 'violet',
      // Sends what was picked when the question was asked, so the count in the dialog matches what
      // is applied.
      onConfirm: () => mutate({ expectedVersion, suggestions, examined }, { onSuccess: finish }),
    });
  }

  function finish({ affectedLinks }: { affectedLinks: number }): void {
    notifications.show({
      color: 'teal',
      title: t('testcases.aiAnalysis.mapping.applyCompleteTitle'),
      message: t('testcases.aiAnalysis.mapping.applyComplete', { count: affectedLinks }),
    });
    // Without a result useAnalysis reports isSelecting again.
    discard();
  }

  return { ask, isPending };
}
