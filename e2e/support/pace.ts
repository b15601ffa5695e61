/** Nobody acts faster after what they did before; a test that does types before the field has the focus. */
export const BETWEEN_ACTIONS_MS = 60;
