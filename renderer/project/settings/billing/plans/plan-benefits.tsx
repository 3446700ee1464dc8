/*
 * Renders a plan's benefit texts as a list, pairing each text with an icon by its position.
 */
import { IconCheck, IconFileText, IconShieldLock, type TablerIcon } from '@tabler/icons-react';
import type { PlanCode } from '../../../../core/data/billing/plan-catalog.ts';

type BenefitIcon = 'check' | 'security' | 'document';

/** One for each benefit line of a plan's card. */
export const PLAN_BENEFIT_ICONS: Record<PlanCode, BenefitIcon[]> = {
  FREE: Array(6).fill('check'),
  TEAM: Array(8).fill('check'),
  ENTERPRISE: ['security', 'document', 'check', 'check'],
};

const icons: Record<BenefitIcon, TablerIcon> = {
  check: IconCheck,
  security: IconShieldLock,
  document: IconFileText,
};

type Props = { code: PlanCode; benefits: string[] };

export function PlanBenefits({ code, benefits }: Props) {
  return (
    <ul className="vostrel-billing__benefits">
      {benefits.map((benefit, position) => {
        // Texts past the end of the icon list get a check mark: a fifth ENTERPRISE line, at
        // position 4, has no entry.
        const kind = PLAN_BENEFIT_ICONS[code][position] ?? 'check';
        const Icon = icons[kind];
        // Marks positions 0 and 1 of TEAM. For other lines undefined leaves the attribute out,
        // whereas false would be written as the text "false".
        const isSpecial = code === 'TEAM' && position < 2;
        return (
          <li key={benefit} data-special={isSpecial || undefined}>
            <Icon size={16} className="vostrel-billing__benefit-icon" data-kind={kind} aria-hidden />
            {benefit}
          </li>
        );
      })}
    </ul>
  );
}
