const offers = [
  ['첫 배를 타는 아침', '달빛 포인트 두 배'],
  ['가을 바다 기획전', '여수에서 떠나는 밤'],
  ['별 보는 갑판의 밤', '이번 주 토요일'],
];
let offerInSight = 0;
let looksSincePicture = 0;

function showOffer() {
  const [title, detail] = offers[offerInSight % offers.length];
  list(
    'offers',
    row(title, detail, () => dalmuri.open('points')),
  );
}

/** The banner rests while a picture is taken, and has turned when somebody has thought about that. */
Object.assign(dalmuri, {
  restBanner() {
    looksSincePicture = 0;
  },
  turnBanner() {
    looksSincePicture += 1;
    if (looksSincePicture !== 2) return;
    offerInSight += 1;
    showOffer();
  },
});
showOffer();
