/** Why a stream did not begin to play in mpv or VLC, where no more is known. The server may have refused it. */
export const NOT_PLAYED = "The stream can't be played";
