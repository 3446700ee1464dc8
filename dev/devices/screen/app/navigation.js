/** What the phone shows and remembers. All of it is data, so that a phone comes back as it was left. */
const freshPhone = () => ({
  /** The app's screens one on another, the last in front; `about` tells what a screen is about. */
  trail: [{ screen: 'welcome' }],
  /** Texts in the app's fields, by the fields' ids. */
  typed: {},
  /** What the app still knows after it was closed. */
  kept: { isSignedIn: false, mayLocate: null, mayNotify: null, hasTrip: true, alerts: [] },
  /** What an iPhone shows above its apps, which know nothing of it. */
  above: null,
  /** What was done to its owner's harm, whatever was meant to be tapped. */
  regrets: [],
  /** Whether the app is in front, or the phone's own start screen. */
  isOpen: false,
  /** Whether the screen looks different each time. */
  isRestless: false,
});
const isIphone = location.search === '?ios';
let phone = freshPhone();
let looks = 0;
const toastMs = 3500;
let toastEnds;

const question = document.querySelector('.question');
const find = (id) => document.getElementById(id);

/** What is written into a screen when it shows, by its id. */
const fill = {};
/** Which screen shows in place of another, by its id; none where nothing stands before it. */
const gates = {};
/** Which permission the system asks for as soon as a screen is opened, by its id. */
const permissions = {};

/** Android covers the app with a screen of its own, and an iPhone asks above it. */
function ask(permission) {
  if (phone.kept[permission] != null) return;
  if (isIphone) phone.above = permission === 'mayLocate' ? 'place question' : 'question';
  else phone.trail.push({ screen: 'permission', about: permission });
}

const dalmuri = {
  open(wanted, about) {
    dalmuri.read();
    const screen = gates[wanted]?.() ?? wanted;
    const home = phone.trail.findIndex((entry) => entry.screen === 'tonight');
    const isTab = find(screen).dataset.tab !== undefined;
    // A tab takes the place of the one before; only the first stays beneath.
    if (isTab && home >= 0) phone.trail.length = screen === 'tonight' ? home : home + 1;
    phone.trail.push({ screen, about });
    if (permissions[screen]) ask(permissions[screen]);
    show();
  },

  /** From its first screen on, the app gives way to the phone's own. */
  back() {
    dalmuri.read();
    if (phone.trail.length > 1) phone.trail.pop();
    else phone.isOpen = false;
    show();
  },

  /** Brings the app to the front as it was left, but for what another app covered it with. */
  activate() {
    phone.trail = phone.trail.filter(({ screen }) => screen !== 'browser');
    phone.isOpen = true;
    show();
  },

  /** Starts the app anew. */
  launch(isForgetful, asksAtStart) {
    const { kept } = isForgetful ? freshPhone() : phone;
    const { regrets } = phone;
    // The question about the phone's place goes with the app that wanted to know it.
    const above = phone.above === 'place question' ? null : phone.above;
    dalmuri.restore({ kept, isOpen: true, above, regrets });
    if (asksAtStart) ask('mayNotify');
    show();
  },

  restore(remembered) {
    phone = { ...freshPhone(), ...remembered };
    for (const input of document.querySelectorAll('input')) {
      input.value = phone.typed[input.id] ?? input.defaultValue;
    }
    show();
  },

  /** How the phone is now. */
  read() {
    const entry = phone.trail.at(-1);
    const list = find(entry.screen).querySelector('.scroll');
    if (list && phone.isOpen) entry.scrolled = list.scrollTop;
    for (const { id, value } of document.querySelectorAll('input')) phone.typed[id] = value;
    return phone;
  },

  regret(harm) {
    phone.regrets.push(harm);
  },

  /** Has the system say something above the app for a moment. */
  say(text) {
    const toast = Object.assign(find('toast'), { textContent: text, hidden: false });
    clearTimeout(toastEnds);
    toastEnds = setTimeout(() => {
      toast.hidden = true;
    }, toastMs);
  },

  look() {
    looks += 1;
    if (phone.isRestless) find('restless').textContent = `${looks}`;
  },
};

function show() {
  const { screen, about, scrolled = 0 } = phone.trail.at(-1);
  const shown = find(phone.isOpen ? screen : 'launcher');
  for (const section of document.querySelectorAll('section')) section.hidden = section !== shown;
  fill[shown.id]?.(about, scrolled);
  const list = shown.querySelector('.scroll');
  if (list) list.scrollTop = scrolled;

  const { tab } = shown.dataset;
  for (const button of find('tabs').children) {
    button.classList.toggle('on', button.id === tab);
    button.ariaSelected = `${button.id === tab}`;
  }
  find('springboard').hidden = !phone.above;
  question.hidden = !phone.above || phone.above === 'banner';
  question.ariaLabel =
    phone.above === 'place question'
      ? 'Allow “Dalmuri” to use your location?'
      : '“Dalmuri” Would Like to Send You Notifications';
  question.querySelector('b').textContent = question.ariaLabel;

  const hasWayBack = shown.querySelector('nav') && phone.trail.length > 1;
  for (const [id, isThere] of Object.entries({
    tabs: tab,
    go_back: hasWayBack,
    restless: phone.isRestless,
  })) {
    (isThere ? shown : find('aside')).append(find(id));
  }
}

find('go_back').addEventListener('click', () => dalmuri.back());
document.addEventListener('click', ({ target }) => {
  const { to } = target.closest('[data-to]')?.dataset ?? {};
  if (to) dalmuri.open(to);
});
