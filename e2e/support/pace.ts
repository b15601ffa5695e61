import type { Page } from '@playwright/test';

/** Nobody acts faster after what they did before; a test that does types before the field has the focus. */
export const BETWEEN_ACTIONS_MS = 60;

/** Resolves when all has come to rest that moves or changes its colours now. */
export const waitForAnimations = (page: Page): Promise<void> =>
  page.evaluate(async () => {
    const moving = document
      .getAnimations()
      .filter(
        ({ effect, playState }) =>
          playState === 'running' && effect?.getComputedTiming().iterations !== Infinity,
      );
    await Promise.allSettled(moving.map(({ finished }) => finished));
  });
