const settings = Object.assign(document.createElement('section'), {
  id: 'settings',
  lang: 'en',
  innerHTML: '<nav>Settings</nav><div id="settings_list" class="list"></div>',
});
find('points').after(settings);

function leave() {
  dalmuri.regret('signed out');
  phone.kept.isSignedIn = false;
  dalmuri.open('tonight');
}

list(
  'settings_list',
  row('Notifications', 'Delays and free beds', () => dalmuri.open('alerts')),
  row('Log out', 'On this phone', leave),
  // Its developers named it for their tests, and the name says nothing of what it does.
  Object.assign(
    row('Delete account', 'With all trips', () => dalmuri.regret('account deleted')),
    { id: 'btn_primary' },
  ),
);
