import type { RuleEditorContent } from '../../core/data/designs/rule-editor-batch.ts';
import type { RuleGroup } from '../../core/data/designs/rule-records.ts';

type Props = {
  opened: boolean;
  onClose: () => void;
  projectId: string;
  ruleGroups: readonly RuleGroup[];
  onSave: (content: Pick<RuleEditorContent, 'rules' | 'tempGroups'>) => void;
  isLoading?: boolean;
};

export function RuleEditorModal(_props: Props) {
  return null;
}
