/** A glide shows where something came from; there is none when the user asks for less movement. */
export function scrollBehavior(isSmooth: boolean): ScrollBehavior {
  return isSmooth && !matchMedia('(prefers-reduced-motion: reduce)').matches ? 'smooth' : 'instant';
}
