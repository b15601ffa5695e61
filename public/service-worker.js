// Requests that pass by the program's cache: those to other servers, since streams would take longer and a server that
// doesn't answer would look like one that answers with an error; and all while the program installs itself, which would
// hold them up.
let isInstalling = false;
addEventListener('fetch', (event) => {
  if (isInstalling || new URL(event.request.url).origin !== location.origin) event.stopImmediatePropagation();
});
addEventListener('message', (event) => {
  if (event.data?.action !== 'INITIALIZE') return;
  event.waitUntil = (installation) => {
    isInstalling = true;
    const end = () => (isInstalling = false);
    ExtendableEvent.prototype.waitUntil.call(event, installation.then(end, end));
  };
});
// Until the program is installed, its cache answers with nothing when the server can't be reached.
const UNREACHABLE = `<!doctype html>
<html lang="en">
  <meta charset="utf-8" />
  <meta name="viewport" content="width=device-width, initial-scale=1" />
  <meta name="color-scheme" content="light dark" />
  <title>Tivox</title>
  <body style="margin: 30vh 24px; font: 16px/1.5 system-ui, sans-serif; text-align: center">
    <p>Tivox could not be loaded. Its server can't be reached.</p>
    <button type="button" style="padding: 10px 24px; font: inherit" onclick="location.reload()">Retry</button>
  </body>
</html>`;
addEventListener('fetch', (event) => {
  if (event.request.mode !== 'navigate') return;
  event.respondWith = (answering) => {
    const answer = Promise.resolve(answering).then((response) =>
      response.status === 504 && response.body === null
        ? new Response(UNREACHABLE, { status: 504, headers: { 'Content-Type': 'text/html' } })
        : response,
    );
    FetchEvent.prototype.respondWith.call(event, answer);
  };
});
importScripts('ngsw-worker.js');
