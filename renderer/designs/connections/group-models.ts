import { modelProviderLabel } from '../../core/controls/model-providers.tsx';

export type AiModel = { id: string; name: string; provider: string };

/** The models that fit the search, by provider; providers follow one another by their shown names. */
export function groupModels(models: readonly AiModel[], search: string): [provider: string, AiModel[]][] {
  const wanted = search.trim().toLowerCase();
  const found = models.filter(({ name, id, provider }) =>
    [name, id, provider, modelProviderLabel(provider)].join(' ').toLowerCase().includes(wanted),
  );
  return [...Map.groupBy(found, ({ provider }) => provider)].sort(([one], [other]) =>
    modelProviderLabel(one).localeCompare(modelProviderLabel(other)),
  );
}
