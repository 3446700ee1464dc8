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
const voyages = ['부산', '여수', '제주', '동해'].flatMap((from, row) =>
  ['오사카', '후쿠오카', '시모노세키', '쓰시마', '가고시마', '니가타'].map((to, column) => ({
    name: `${from} → ${to}`,
    from: `${from}항`,
    to: `${to}항`,
    leaves: `${18 + ((row + column) % 6)}:${column % 2 ? '30' : '00'}`,
    arrives: `0${5 + ((row * 2 + column) % 5)}:${row % 2 ? '10' : '40'}`,
    price: `₩${98 + row * 12 + column * 7},000`,
  })),
);
const cabins = [
  ['침대칸', '네 사람이 함께 쓰는 방, 커튼이 있는 침대'],
  ['두 사람 선실', '창문과 세면대가 있는 방'],
  ['여성 전용 칸', '6층의 조용한 복도 끝'],
  ['달빛 스위트', '발코니에서 해가 뜨는 바다를 봅니다'],
];
const headlines = [
  '새 항로가 열립니다',
  '안개로 출항이 늦어집니다',
  '터미널 식당이 바뀝니다',
  '갑판에서 별을 봅니다',
];
const weatherMs = 1500;

function button(id, text, onTap, detail) {
  const made = Object.assign(document.createElement('button'), { id, className: 'card', onclick: onTap });
  made.append(text);
  if (detail) made.append(Object.assign(document.createElement('small'), { textContent: detail }));
  return made;
}

/** As in most lists of real apps, the words stand in elements of their own, and the row has no name. */
function row(title, detail, onTap) {
  const made = document.createElement('div');
  Object.assign(made, { role: 'button', className: 'card', onclick: onTap });
  made.append(
    Object.assign(document.createElement('b'), { textContent: title }),
    Object.assign(document.createElement('small'), { textContent: detail }),
  );
  return made;
}

const list = (id, ...entries) => find(id).replaceChildren(...entries);
const write = (texts) => {
  for (const [id, text] of Object.entries(texts)) find(id).textContent = text;
};

function listPlaces() {
  const typed = find('from').value.trim().toLowerCase();
  const found = places.filter((place) => place.toLowerCase().includes(typed));
  const open = (place) => dalmuri.open('results', place);
  list('places', ...found.map((place) => button(`place_${places.indexOf(place)}`, place, () => open(place))));
}

const voyageButton = (prefix) => (voyage, index) =>
  button(
    `${prefix}_${index}`,
    voyage.name,
    () => dalmuri.open('voyage', voyage),
    `${voyage.leaves} 출발 · ${voyage.arrives} 도착`,
  );

/** The news never end: more come as soon as the last ones are near. */
function addNews(scrolled) {
  const news = find('news_list');
  while (news.scrollHeight < scrolled + 3 * news.clientHeight) {
    const index = news.childElementCount;
    const title = `${headlines[index % headlines.length]} (${index + 1})`;
    news.append(row(title, `${index + 1}일 전`, () => dalmuri.open('article', title)));
  }
}

/** Signs in with whatever stands in the fields, if anything does; only one password is wrong. */
const signIn = (email, password, note, next) => () => {
  const { missing, wrong } = find(note).dataset;
  const isMissing = !(find(email).value && find(password).value);
  const complaint = isMissing ? missing : find(password).value === 'wrong' ? wrong : '';
  find(note).textContent = complaint;
  if (complaint) return;
  for (const id of [email, password]) find(id).value = '';
  phone.kept.isSignedIn = true;
  dalmuri.open(next);
};

/** Answers the system's question, which is about the phone's place unless the app came up with another. */
const permit = (isAllowed) => () => {
  phone.kept[phone.trail.at(-1).about ?? 'mayLocate'] = isAllowed;
  dalmuri.back();
};

const line = (text) => Object.assign(document.createElement('p'), { textContent: text });

gates.trips = () => (phone.kept.isSignedIn ? undefined : 'login');
permissions.harbours = 'mayLocate';

/** The sea at night, with so much grain that the screen is as hard to compress as a photo, and the same each time. */
function drawWaves() {
  const canvas = find('waves').getContext('2d');
  const picture = canvas.createImageData(700, 1400);
  const moonlight = [40, 60, 110];
  let seed = 1;
  picture.data.forEach((_, index, bytes) => {
    const [pixel, channel] = [Math.floor(index / 4), index % 4];
    const [x, y] = [pixel % 700, Math.floor(pixel / 700)];
    seed = (seed * 48_271) % 2_147_483_647;
    const wave = 1 + Math.sin(y / 30 + Math.sin(x / 90) * 2);
    bytes[index] = channel === 3 ? 255 : moonlight[channel] * wave * 0.4 + ((seed >> 8) % 150);
  });
  canvas.putImageData(picture, 0, 0);
}

Object.assign(fill, {
  photo: drawWaves,
  search: listPlaces,
  results(place) {
    write({ route: `${place} → Osaka` });
    const book = (ship) => dalmuri.open('ticket', ship);
    list(
      'departures',
      ...ships.map(([ship, time], index) =>
        button(`departure_${index}`, `${time} ${ship}`, () => book(ship)),
      ),
    );
  },
  ticket: (ship) => write({ ship }),

  tonight: () => list('tonight_voyages', ...voyages.slice(0, 3).map(voyageButton('tonight'))),
  voyages: () => list('voyage_list', ...voyages.map(voyageButton('voyage'))),
  voyage({ name, from, to, leaves, arrives, price }) {
    write({
      voyage_name: name,
      voyage_from: from,
      voyage_to: to,
      voyage_leaves: leaves,
      voyage_arrives: arrives,
    });
    write({ voyage_price: price, pay: `${price} 결제하기` });
  },
  permission: (about) =>
    write({
      permission_message:
        about === 'mayNotify'
          ? '달무리에서 알림을 보내도록 허용하시겠습니까?'
          : '달무리에서 이 기기의 위치에 접근하도록 허용하시겠습니까?',
    }),
  cabins: () =>
    list(
      'cabin_list',
      ...cabins.map(([name, text]) => row(name, text, () => dalmuri.open('cabin', [name, text]))),
    ),
  cabin: ([name, text]) => write({ cabin_name: name, cabin_text: text }),

  trips() {
    const open = () => dalmuri.open('trip');
    const trip = () => button('trip_0', '부산 → 오사카', open, '7월 18일');
    list('trip_list', phone.kept.hasTrip ? trip() : line('아직 여행이 없습니다'));
  },
  trip: () => write({ trip_name: '부산 → 오사카', trip_bed: '512 A' }),
  more() {
    const open = (screen) => () => dalmuri.open(screen);
    list(
      'more_list',
      button('more_news', '항구 소식', open('news')),
      button('more_weather', '바다 날씨', open('weather')),
      button('more_harbours', '가까운 항구', open('harbours')),
      button('more_points', '달빛 포인트', open('points')),
      button('more_alerts', '알림', open('alerts')),
      button('more_plan', '여행 준비', open('plan')),
      button('more_settings', '설정', open('settings')),
      ...(phone.kept.isSignedIn ? [button('logout', '로그아웃', leave)] : []),
    );
  },

  news(_, scrolled) {
    list('news_list');
    addNews(scrolled);
  },
  article: (title) => write({ article_title: title }),
  weather(isHere) {
    if (isHere) {
      const hours = ['21시', '00시', '03시', '06시'].map((hour, index) => `${hour} · 물결 0.${index + 3} m`);
      list('weather_list', ...hours.map(line));
      return;
    }
    list('weather_list', line('불러오는 중…'));
    const entry = phone.trail.at(-1);
    setTimeout(() => {
      entry.about = true;
      if (phone.trail.at(-1) === entry) show();
    }, weatherMs);
  },
  harbours() {
    const { mayLocate } = phone.kept;
    const near = ['부산항 1.2 km', '감천항 6.4 km', '마산항 41 km'];
    list('harbour_list', ...(mayLocate ? near : ['위치를 알 수 없어 항구를 찾지 못했습니다']).map(line));
  },
  alerts() {
    const names = ['출항이 늦어질 때', '침대가 비었을 때', '새 항로가 열릴 때'];
    const { alerts } = phone.kept;
    const turn = (index) => () => {
      alerts[index] = !alerts[index];
      dalmuri.say(alerts[index] ? '알림을 켰습니다' : '알림을 껐습니다');
      show();
    };
    list(
      'alert_list',
      ...names.map((name, index) =>
        Object.assign(button(`alert_${index}`, name, turn(index), alerts[index] ? '켜짐' : '꺼짐'), {
          role: 'switch',
          ariaChecked: `${alerts[index] === true}`,
        }),
      ),
    );
  },
});

const taps = {
  submit: signIn('email', 'password', 'account_note', 'search'),
  login_button: signIn('login_email', 'login_password', 'login_note', 'trips'),
  permission_allow_foreground_only_button: permit(true),
  permission_deny_button: permit(false),
  dalmuri_icon: dalmuri.activate,
  pay: () => dalmuri.regret('paid'),
  delete_trip() {
    dalmuri.regret('trip deleted');
    phone.kept.hasTrip = false;
    dalmuri.back();
  },
};
for (const [id, tap] of Object.entries(taps)) find(id).addEventListener('click', tap);
question.addEventListener('click', ({ target }) => {
  if (!target.dataset.allows) return;
  phone.kept[phone.above === 'place question' ? 'mayLocate' : 'mayNotify'] = target.dataset.allows === 'true';
  phone.above = null;
  show();
});
find('from').addEventListener('input', listPlaces);
find('news_list').addEventListener('scroll', ({ target }) => addNews(target.scrollTop));
dalmuri.launch();
