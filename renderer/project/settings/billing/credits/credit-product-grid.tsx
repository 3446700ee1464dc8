/*
 * Shows the credit packs with their price, price per credit and saving, and leaves the action
 * under each pack to the caller. The saving is relative to the other packs in the list: the one
 * with the highest price per credit is the measure, so adding or removing a pack can change what
 * the others show.
 */
import { Badge, Text } from '@mantine/core';
import type { ReactNode } from 'react';
import type { CreditProduct } from '../../../../core/data/billing/billing-records.ts';
import { fillPlaceholders } from '../../../../core/language/fill-placeholders.ts';
import { formatNumber } from '../../../../core/language/format-number.ts';
import { useTranslation } from '../../../../core/language/use-translation.ts';
import { useBillingCopy } from '../use-billing-copy.ts';

type Props = { products: CreditProduct[]; renderAction: (product: CreditProduct) => ReactNode };

const unitPriceOf = ({ price, credits }: CreditProduct) => price / credits;

/** The packs of credits, each with what it saves compared to the highest price per credit. */
export function CreditProductGrid({ products, renderAction }: Props) {
  const { language } = useTranslation();
  const { copy, format } = useBillingCopy();
  // The 0 covers an empty list, for which Math.max alone would give -Infinity.
  const highest = Math.max(0, ...products.map(unitPriceOf));

  const describePrice = (product: CreditProduct) => {
    const unitPrice = unitPriceOf(product);
    // With 100 credits for 10,000 and 500 for 40,000, the unit prices are 100 and 80, so the
    // second pack saves (1 - 80 / 100) * 100 = 20 percent. If the packs cost nothing, highest is 0
    // and the division is skipped.
    const saving = highest > 0 ? Math.round((1 - unitPrice / highest) * 100) : 0;
    const perCredit = fillPlaceholders(copy.perCredit, { price: format.money(Math.round(unitPrice)) });
    // A saving that rounds to 0, as for the dearest pack, is left out.
    return saving > 0 ? `${perCredit} · ${fillPlaceholders(copy.saving, { percent: saving })}` : perCredit;
  };

  return (
    <div className="vostrel-billing__products">
      {products.map((product) => (
        <div key={product.code} className="vostrel-billing__product">
          <div className="vostrel-billing__product-title">
            <Text size="sm" fw={600}>
              {fillPlaceholders(copy.creditsAmount, { credits: formatNumber(language, product.credits) })}
            </Text>
            {product.badge === 'POPULAR' && <Badge size="sm">{copy.popular}</Badge>}
          </div>
          <Text size="lg" fw={700}>
            {format.money(product.price)}
          </Text>
          <Text size="xs" c="dimmed">
            {describePrice(product)}
          </Text>
          {renderAction(product)}
        </div>
      ))}
    </div>
  );
}
