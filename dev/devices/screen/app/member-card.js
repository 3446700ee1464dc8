/** The app protects this screen: nobody gets a picture of it. */
const memberCard = Object.assign(document.createElement('section'), {
  id: 'member_card',
  innerHTML:
    '<nav>회원 카드</nav><div class="card"><small>회원 번호</small><div class="big">4417 2090 5582</div></div>',
});
find('points').after(memberCard);
find('points').append(button('open_member_card', '회원 카드', () => dalmuri.open('member_card')));
