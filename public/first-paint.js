// Runs before anything is drawn. The program comes later, or not at all. Written so that any browser can run it.
(function () {
  var theme;
  try {
    theme = localStorage.getItem('tivox:theme');
  } catch (error) {
    // A browser that stores nothing shows the system's colours.
  }
  var isSystemDark = matchMedia('(prefers-color-scheme: dark)').matches;
  if (theme === 'DARK_THEME' || (theme !== 'LIGHT_THEME' && isSystemDark))
    document.documentElement.className = 'dark-theme';

  // What the layout can't do without, and all browsers of `.browserslistrc` have.
  var isSuitable = ['(container-type: size)', 'selector(:has(a))'].every(function (condition) {
    return window.CSS && CSS.supports && CSS.supports(condition);
  });
  if (!isSuitable) {
    // Whatever follows `plaintext` is text, so no part of the program is loaded.
    document.write(
      '<body><div id="initial-splash"><img src="assets/icons/tivox.svg" alt="" /><div class="message">' +
        '<h1>This browser is too old for Tivox</h1>' +
        '<p>Tivox needs Chrome or Edge 108, Safari 17 or Firefox 128, or a newer one.</p>' +
        '<p>On a TV set, look for a software update in its settings. ' +
        'Where there is none, a streaming stick or a computer at the set plays Tivox too.</p>' +
        '</div></div><plaintext style="display: none">',
    );
    return;
  }

  // Comes before the program has begun, so in the language of the last time.
  addEventListener('DOMContentLoaded', function () {
    var failure = document.querySelector('#initial-splash .failure');
    var texts;
    try {
      texts = JSON.parse(localStorage.getItem('tivox:start-failure'));
    } catch (error) {
      // It stays English.
    }
    if (!failure || !texts) return;
    failure.lang = texts[0];
    failure.querySelector('p').textContent = texts[1];
    failure.querySelector('button').textContent = texts[2];
  });

  addEventListener(
    'error',
    function (event) {
      var splash = document.getElementById('initial-splash');
      if (splash && event.target.type === 'module') splash.className = 'failed';
    },
    // Errors of elements don't bubble.
    true,
  );
  addEventListener('click', function (event) {
    if (event.target.id === 'initial-retry') location.reload();
  });
  // A remote control has no Tab.
  addEventListener('keydown', function () {
    var retry = document.getElementById('initial-retry');
    if (retry && document.activeElement === document.body) retry.focus();
  });
})();
