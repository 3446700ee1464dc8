import './announcements.css';

/** Screen readers say what comes into a region that they know already. */
const untilKnownMs = 150;
/** Later a user who walks through the page shouldn't meet old news. */
const keptMs = 2_000;

/**
 * Has what a seeing user notices read out, once and when the screen reader has finished its sentence. On macOS only the
 * dialog in front is read, so the news go there.
 */
export function announce(text: string): void {
  setTimeout(() => {
    const region = regionIn(dialogInFront() ?? document.body);
    setTimeout(() => {
      const line = document.createElement('p');
      line.textContent = text;
      region.append(line);
      setTimeout(() => line.remove(), keptMs);
    }, untilKnownMs);
  });
}

const dialogInFront = () =>
  [...document.querySelectorAll('[aria-modal="true"]:not(.vostrel-closing-dialog *)')].findLast((dialog) =>
    dialog.checkVisibility({ visibilityProperty: true }),
  );

function regionIn(place: Element): Element {
  const known = place.querySelector(':scope > .vostrel-announcements');
  if (known) return known;
  const region = document.createElement('div');
  region.className = 'vostrel-announcements';
  region.role = 'status';
  region.ariaAtomic = 'false';
  place.append(region);
  return region;
}
