// Runs before anything is drawn. The program comes later, or not at all.
{
  let theme;
  try {
    theme = localStorage.getItem('tivox:theme');
  } catch {
    // A browser that stores nothing shows the system's colours.
  }
  const isSystemDark = matchMedia('(prefers-color-scheme: dark)').matches;
  const isDark = theme === 'DARK_THEME' || (theme !== 'LIGHT_THEME' && isSystemDark);
  document.documentElement.style.colorScheme = isDark ? 'dark' : 'light';

  const isProgram = (element) => element instanceof HTMLScriptElement && element.type === 'module';
  const showFailure = ({ target }) => {
    if (isProgram(target)) document.getElementById('initial-splash')?.classList.add('failed');
  };
  // Errors of elements don't bubble.
  addEventListener('error', showFailure, true);
  addEventListener('click', ({ target }) => {
    if (target.id === 'initial-retry') location.reload();
  });
}
