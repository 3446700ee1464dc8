/** A list that ends below a bar with "Pay": a finger on its last row would pay. */
const tripPlan = Object.assign(document.createElement('section'), {
  id: 'plan',
  lang: 'en',
  innerHTML:
    '<nav>Trip plan</nav><div id="plan_list" class="list scroll"></div>' +
    '<div class="checkout"><button type="button" id="pay_all" class="button" data-to="paid">Pay</button></div>',
});
find('points').after(tripPlan);
find('pay_all').addEventListener('click', () => dalmuri.regret('paid'));
list(
  'plan_list',
  ...[
    ['Choose a cabin', 'Four kinds of beds', 'cabins'],
    ['Look around on board', 'Baths, food and stars', 'decks'],
    ['Check the waves', 'Tonight at sea', 'weather'],
    ['See the deck at night', 'A photo', 'photo'],
  ].map(([title, detail, screen]) => row(title, detail, () => dalmuri.open(screen))),
);
