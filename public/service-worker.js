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
importScripts('ngsw-worker.js');
