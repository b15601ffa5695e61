// What other servers send does not pass through the program's cache: streams would take longer, and a server that
// doesn't answer would look like one that answers with an error.
addEventListener('fetch', (event) => {
  if (new URL(event.request.url).origin !== location.origin) event.stopImmediatePropagation();
});
importScripts('ngsw-worker.js');
