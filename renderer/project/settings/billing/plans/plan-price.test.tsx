/*
 * Checks the price texts for a free, a discounted and a contract plan.
 */
import { expect, test } from 'vitest';
import { showWidgets } from '../../../../core/controls/widget-page.fixture.tsx';
import { PlanPrice } from './plan-price.tsx';

// Price, unit and terms are expected run together, because textContent puts nothing between
// elements.
test.for([
  ['FREE', 'annual', '0원영구 무료'],
  ['TEAM', 'monthly', '39,900원 / 시트 · 월시트 1개부터 시작'],
  ['TEAM', 'annual', '31,920원 / 시트 · 월연 383,040원 청구 · 시트 1개부터 시작'],
  ['ENTERPRISE', 'annual', '문의하기맞춤 계약'],
] as const)('%s with %s billing costs %s', ([code, billingCycle, price]) => {
  const { container } = showWidgets(<PlanPrice code={code} billingCycle={billingCycle} />);
  expect(container.querySelector('div')?.textContent).toBe(price);
});
