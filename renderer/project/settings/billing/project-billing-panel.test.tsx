/*
 * Runs the billing panel against a development service, with only the payment provider's SDK
 * mocked. Most checks therefore cover the whole path, from a click through the provider's answer
 * and the service's records back to the screen. The service and its records are shared by all
 * tests here, so the project's billing record and the browser's state are reset before each one.
 */
import { ModalsProvider } from '@mantine/modals';
import { Notifications, notifications } from '@mantine/notifications';
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import type { Billing } from '../../../../dev/service/records/billing.ts';
import type { Person } from '../../../../dev/service/sample/people.ts';
import { startService } from '../../../../dev/service/service.ts';
import { catalogs } from '../../../../shared/catalogs/catalogs.ts';
import { showWidgets } from '../../../core/controls/widget-page.fixture.tsx';
import { connectPage, openSession, PageSession } from '../../../core/session/page-session.fixture.tsx';
import { BILLING_COPY } from './copy/billing-copy.ts';
import { ProjectBillingPanel } from './project-billing-panel.tsx';

const service = await startService();
const { control } = service;
const { billings, paymentOrders } = control.records;
afterAll(() => service.stop());

const copy = BILLING_COPY.ko;
const projectId = 'prj_dalmuri';
const webBillingUrl = 'https://vostrel.example/plan';
const account = () => billings.where({ projectId }).first() as Billing;
/**
 * Read before any test changes the record, this serves as the starting state to go back to and to
 * compare balances with.
 */
const subscribed = account();
/**
 * Laid over the project's record to turn it into a free one with no card.
 */
const free = { planCode: 'FREE', billedBy: 'NONE', billingMethod: null } as const;

const sdk = { requestPayment: vi.fn(), requestIssueBillingKey: vi.fn() };
// Puts back what outlives a test: the billing record, the address, the mocks' queued answers and
// the notices on screen. Payment orders are not reset, so a test that adds one should look it up
// by its id.
beforeEach(() => {
  billings.change(account(), subscribed);
  window.history.replaceState(null, '', '/settings');
  vi.resetAllMocks();
  window.PortOne = sdk;
  notifications.clean();
});

/**
 * Signs the person in and mounts the panel with its own session client. Only seoyeon counts as the
 * project owner. With isInWeb the panel gets a web address for payments, which turns off its own
 * handling of payment returns.
 */
function openPanel({ person = 'seoyeon', isInWeb = false }: { person?: Person; isInWeb?: boolean } = {}) {
  connectPage({ origin: service.origin, token: control.signIn(person).token, check: () => {} });
  showWidgets(
    <PageSession client={openSession().client}>
      <ModalsProvider>
        <Notifications />
        <ProjectBillingPanel
          projectId={projectId}
          isProjectOwner={person === 'seoyeon'}
          pricingUrl="/pricing"
          webBillingUrl={isInWeb ? webBillingUrl : undefined}
        />
      </ModalsProvider>
    </PageSession>,
  );
}

const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }));
/** Presses twice, as the dialog is still there for a moment after the first press. */
const pressInDialog = async (name: string) => {
  // The search is limited to the dialog, because the button that opened it can have the same name,
  // as with cancelling.
  const button = within(await screen.findByRole('dialog')).getByRole('button', { name });
  act(() => {
    button.click();
    button.click();
  });
};
/**
 * Finds a section by its heading, so that equal buttons elsewhere in the panel are not counted.
 */
const sectionOf = async (title: string) => {
  const heading = await screen.findByRole('heading', { name: title });
  return within(heading.closest('section') as HTMLElement);
};

const { startPro, changeSeats, cancel, resume, preparing } = copy;
const webPay = { isInWeb: true };
// Each row holds a name, the changes to the record, the viewer, the buttons shown and those that
// can be pressed. Changing seats is shown but not usable in a newly opened form, as the number is
// still the one already in force.
test.for([
  ['Pro', {}, {}, [changeSeats, cancel], [cancel]],
  ['Pro with a failed renewal', { status: 'PAST_DUE' }, {}, [changeSeats, cancel], [cancel]],
  ['Pro that ends', { cancelAtPeriodEnd: true }, {}, [resume], [resume]],
  ['Pro by contract', { billedBy: 'MANUAL' }, {}, [], []],
  ['Pro paid on the web', {}, webPay, [changeSeats, cancel], []],
  ['Pro of somebody else', {}, { person: 'emma' }, [], []],
  ['Free', { ...free, billingMethod: { cardSummary: null } }, {}, [startPro], [startPro]],
  ['Free without a card', free, {}, [startPro], []],
  ['Free without payments', { ...free, paymentsEnabled: false }, {}, [preparing], []],
  ['Enterprise', { planCode: 'ENTERPRISE', billedBy: 'MANUAL' }, {}, [], []],
] as const)('%s offers what can be done with it', async ([, change, viewer, shown, usable]) => {
  billings.change(account(), change);
  openPanel(viewer);
  // Waiting for the heading first matters: an empty list of buttons would otherwise also match a
  // panel that is still loading.
  const buttons = (await sectionOf(copy.subscriptionTitle)).queryAllByRole<HTMLButtonElement>('button');
  expect(buttons.map((button) => button.textContent)).toEqual(shown);
  const enabled = buttons.filter((button) => !button.disabled).map((button) => button.textContent);
  expect(enabled).toEqual(usable);
});

test('a failed read says so, and leads to the web where payments are made there', async () => {
  // The service refuses this read until heal is called. The same failure gives an error text
  // without a web address, and a link with one.
  const heal = control.fail(`GET /api/projects/${projectId}/billing`, 403);
  openPanel();
  await screen.findByText(copy.loadError);
  openPanel({ isInWeb: true });
  const link = await screen.findByRole('link', { name: copy.openWebBilling });
  expect(link.getAttribute('href')).toBe(webBillingUrl);
  heal();
});

test('credits are in the purse once the service has confirmed the payment, not after a cancelled one', async () => {
  openPanel();
  const buy = `${copy.buy} Team 500`;
  // An answer with a code means that nothing was paid, so the balance must stay as it was.
  sdk.requestPayment.mockResolvedValueOnce({ code: 'CANCELED' });
  await press(buy);
  await pressInDialog(copy.buyConfirm);
  await screen.findByText(copy.paymentCanceled);
  expect(account().balance).toBe(subscribed.balance);

  // An answer without a code lets the purchase go on to the service, which adds the credits.
  sdk.requestPayment.mockResolvedValueOnce({});
  await press(buy);
  fireEvent.click(await screen.findByRole('radio', { name: copy.payMethodTossPay }));
  await pressInDialog(copy.buyConfirm);
  await screen.findByText(`크레딧 ${subscribed.balance + 500}개`);
  // Two purchases with two dialog clicks each make four clicks, yet only two requests may reach
  // the provider.
  expect(sdk.requestPayment).toHaveBeenCalledTimes(2);
  expect(sdk.requestPayment).toHaveBeenLastCalledWith(
    expect.objectContaining({
      totalAmount: 44_000,
      payMethod: 'EASY_PAY',
      redirectUrl: expect.stringContaining('menu=billing&billingFlow=credit'),
    }),
  );
});

test('a card is registered, Pro started with enough seats, and cancelled', async () => {
  // Without a card the start button is shown but disabled, so the card has to be registered first.
  billings.change(account(), free);
  openPanel();
  sdk.requestIssueBillingKey.mockResolvedValueOnce({ billingKey: 'key-1234' });
  await press(copy.methodRegister);
  await screen.findByText('Card •••• 1234');

  const start = await screen.findByRole<HTMLButtonElement>('button', { name: copy.startPro });
  const seats = screen.getByRole('textbox', { name: copy.seatsLabel });
  // One seat is too few for this project, 2.5 is not a whole number and 1001 is too many. The
  // empty field becomes 0 in the form.
  for (const wrong of ['1', '2.5', '1001', '']) {
    fireEvent.change(seats, { target: { value: wrong } });
    expect(start.disabled).toBe(true);
  }
  fireEvent.change(seats, { target: { value: '4' } });
  fireEvent.click(start);
  await pressInDialog(copy.startPro);
  await screen.findByText(copy.startProDone);
  expect(account()).toMatchObject({ planCode: 'TEAM', seats: 4 });

  await press(copy.cancel);
  await pressInDialog(copy.cancel);
  // The resume button replaces the other two once the subscription is set to end, which shows that
  // the cancellation has arrived.
  await screen.findByRole('button', { name: copy.resume });
});

test('what the payment provider sends back with the browser is finished once', async () => {
  // The order must exist as PENDING beforehand, because the returning browser brings only its
  // payment id.
  const order = paymentOrders.add({
    projectId,
    paymentId: 'pay-1',
    purpose: 'CREDIT_PURCHASE',
    status: 'PENDING',
    orderName: 'Starter 100',
    amountTotal: 9900,
    creditAmount: 100,
    paidAt: null,
  });
  const returned = '/settings?menu=billing&billingFlow=credit&paymentId=pay-1';
  // Payment id and code come together here, to prove that the code wins and the order is not
  // confirmed.
  window.history.replaceState(null, '', `${returned}&code=FAILED&message=No%20money`);
  openPanel();
  await screen.findByText('결제하지 못했습니다. No money');
  // Only the payment parameters go; the menu parameter stays, so the same settings page remains
  // open.
  expect(window.location.search).toBe('?menu=billing');
  expect(paymentOrders.find(order.id)?.status).toBe('PENDING');

  window.history.replaceState(null, '', returned);
  // With a web address the panel must leave the parameters alone. The panel opened next has none,
  // finds them still there and confirms the order.
  openPanel({ isInWeb: true });
  expect(window.location.search).toContain('pay-1');
  openPanel();
  await waitFor(() => expect(paymentOrders.find(order.id)?.status).toBe('PAID'));
  expect(window.location.search).toBe('?menu=billing');
});

test('unused credits go back, and a ledger that cannot be read is not shown as empty', async () => {
  // With the ledger refused, the section has to offer a retry.
  const heal = control.fail(`GET /api/projects/${projectId}/credit-transactions`, 403);
  openPanel();
  const ledger = await sectionOf(copy.transactionsTitle);
  const retry = await ledger.findByRole('button', { name: catalogs['desktopWorkspace.retry'].ko });
  // The failure has to end before the retry is pressed, or the second read would be refused too.
  heal();
  fireEvent.click(retry);
  await ledger.findAllByText(copy.featureLabels.APP_DISCOVERY);
  expect(ledger.queryByText(copy.transactionsEmpty)).toBeNull();

  const refunds = await screen.findAllByRole('button', { name: copy.refund });
  // Takes the last refundable purchase in the list, whose refund then appears in the ledger as
  // -500.
  fireEvent.click(refunds.at(-1) as HTMLElement);
  await pressInDialog(copy.refund);
  await screen.findByText(copy.refundDone);
  await ledger.findByText('-500');
});
