// Settings of this installation. BACKEND_URL is the address of the web backend, for example
// 'https://tv.example.org/api'; without it the pages ask the server that they come from.
globalThis.__TIVOX_CONFIG__ ??= {};
