/*
 * Renders both drawing components to static markup with a name cast past its type, and checks that
 * an unknown name yields an empty svg of the requested size.
 */
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { Icon, type IconName } from './icons';
import { Illustration, type IllustrationName } from './illustrations';

test('a name outside the sets keeps its square and draws nothing', () => {
  const icon = renderToStaticMarkup(createElement(Icon, { name: 'outro' as IconName, size: 18 }));
  const illustration = renderToStaticMarkup(
    createElement(Illustration, { name: 'outro' as IllustrationName, size: 44 }),
  );
  expect(icon).toMatch(/^<svg[^>]* width="18" height="18"[^>]*><\/svg>$/);
  // The shadow beneath an illustration has to be absent too.
  expect(illustration).toMatch(/^<svg[^>]* width="44" height="44"[^>]*><\/svg>$/);
});
