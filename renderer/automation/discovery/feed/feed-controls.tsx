import { Select, Switch, TextInput } from '@mantine/core';
import type { AiTraceEntry } from '../../../../shared/contracts/discovery/ai-trace.ts';
import { DIAGNOSTIC_CATEGORIES, DIAGNOSTIC_LEVELS } from '../../../core/data/discovery/diagnostics.ts';
import { fieldClasses, selectClasses } from '../../../core/forms/field-classes.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { FeedFilter } from './feed-items.ts';

const kinds: ('ALL' | AiTraceEntry['kind'])[] = ['ALL', 'REQUEST', 'RESPONSE', 'ERROR'];
const field = 'vostrel-app-discovery-feed__field';

type Props = {
  filter: FeedFilter;
  onFilter: (change: Partial<FeedFilter>) => void;
  isFollowing: boolean;
  onFollow: (isFollowing: boolean) => void;
};

/** Filters the records, and switches whether the list follows new ones. */
export function FeedControls({ filter, onFilter, isFollowing, onFollow }: Props) {
  const { t } = useTranslation();
  const options = <Name extends 'ALL' | (typeof DIAGNOSTIC_LEVELS | typeof DIAGNOSTIC_CATEGORIES)[number]>(
    names: readonly Name[],
  ) => names.map((value) => ({ value, label: t(`appDiscovery.logView.${value}`) }));
  return (
    <div className="vostrel-app-discovery-feed__controls">
      <TextInput
        size="xs"
        type="search"
        classNames={fieldClasses(field)}
        label={t('appDiscovery.trace.search')}
        value={filter.search}
        onChange={({ currentTarget }) => onFilter({ search: currentTarget.value })}
      />
      <Select
        size="xs"
        classNames={selectClasses(field)}
        label={t('appDiscovery.logView.label')}
        allowDeselect={false}
        data={[
          { group: t('appDiscovery.logView.level'), items: options(DIAGNOSTIC_LEVELS) },
          { group: t('appDiscovery.logView.category'), items: options(DIAGNOSTIC_CATEGORIES) },
        ]}
        value={filter.view}
        onChange={(view) => view && onFilter({ view })}
      />
      <Select
        size="xs"
        classNames={selectClasses(field)}
        label={t('appDiscovery.trace.filter')}
        allowDeselect={false}
        data={kinds.map((value) => ({ value, label: t(`appDiscovery.trace.${value}`) }))}
        value={filter.kind}
        onChange={(kind) => kind && onFilter({ kind })}
      />
      <Switch
        size="xs"
        className="vostrel-app-discovery-feed__follow"
        label={t('appDiscovery.trace.follow')}
        checked={isFollowing}
        onChange={({ currentTarget }) => onFollow(currentTarget.checked)}
      />
    </div>
  );
}
