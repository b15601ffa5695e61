let loading: Promise<void> | undefined;

/** The looks of the framework's own controls. The shared ones need nothing of it. */
export function loadFrameworkStyles(): Promise<void> {
  loading ??= import('video.js/dist/video-js.min.css', { with: { loader: 'text' } }).then(
    ({ default: css }) => {
      const style = document.createElement('style');
      style.textContent = css;
      document.head.append(style);
    },
  );
  loading.catch(() => (loading = undefined));
  return loading;
}
