/** Stands for a title or channel whose source gives it no name. */
export const NO_NAME = 'No name';
