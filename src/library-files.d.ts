// Files of player libraries that are no modules.

/** Imported as text: `with { loader: 'text' }`. */
declare module '*.css' {
  const text: string;
  export default text;
}

/** Imported by its address, from the base of the page: `with { loader: 'file' }`. */
declare module '*.worker.js' {
  const address: string;
  export default address;
}
