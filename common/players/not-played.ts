import { hostText } from '../text/host-texts.ts';

/** Why a stream did not begin to play in mpv or VLC, where no more is known. The server may have refused it. */
export const NOT_PLAYED = hostText("The stream can't be played");
