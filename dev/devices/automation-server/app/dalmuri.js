const places = [
  'Busan International Ferry Terminal',
  'Busan Station',
  'Bujeon Station, Busan',
  'Seoul Station',
];
const ships = [
  ['Starling', '15:00'],
  ['Sleeper 4014', '17:20'],
  ['Moonlight Line', '18:30'],
  ['Harbour Star', '19:00'],
  ['Lantern', '20:15'],
  ['Night Heron', '21:30'],
  ['Paper Moon', '22:00'],
  ['Sleeper 4018', '23:10'],
];

const find = (id) => document.getElementById(id);

function button(id, text, onTap) {
  const made = Object.assign(document.createElement('button'), { id, className: 'card', onclick: onTap });
  made.append(text);
  return made;
}

function listPlaces() {
  const typed = find('from').value.trim().toLowerCase();
  const found = places.filter((place) => place.toLowerCase().includes(typed));
  find('places').replaceChildren(
    ...found.map((place) => button(`place_${places.indexOf(place)}`, place, () => listDepartures(place))),
  );
}

function listDepartures(place) {
  find('route').textContent = `${place} → Osaka`;
  find('departures').replaceChildren(
    ...ships.map(([ship, time], index) => button(`departure_${index}`, `${time} ${ship}`, () => book(ship))),
  );
  location.hash = 'results';
}

function book(ship) {
  find('ship').textContent = ship;
  location.hash = 'ticket';
}

find('from').addEventListener('input', listPlaces);
for (const link of document.querySelectorAll('[data-to]')) {
  link.addEventListener('click', () => {
    const isMissing = link.id === 'submit' && !(find('email').value && find('password').value);
    find('account_note').textContent = isMissing ? 'Enter your email and password.' : '';
    if (!isMissing) location.hash = link.dataset.to;
  });
}
listPlaces();
