import { Mpv } from './libmpv.ts';

// Ends with a failure where there is no libmpv, or one that is too old to draw into memory.
new Mpv({ vo: 'libmpv', ao: 'null' }).destroy();
process.exit();
