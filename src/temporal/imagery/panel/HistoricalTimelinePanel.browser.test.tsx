/*
 * Mounts the panel in a real browser with a stubbed timeline and presses Escape twice, to check
 * that the key works through one layer at a time.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { datedTimeline } from '../timeline.testkit';
import type { ImageryTimeline } from '../useImageryTimeline';
import { HistoricalTimelinePanel } from './HistoricalTimelinePanel';

test('Escape closes the question that is asked, and only then the timeline', async () => {
  const close = vi.fn();
  const timeline = { ...datedTimeline, before: 14, after: 18, hasValidPair: true, isOnline: true, close };
  const screen = await render(
    <HistoricalTimelinePanel
      timeline={timeline as unknown as ImageryTimeline}
      canSaveEvidence
      replacesEvidence
      onSaveEvidence={() => {}}
      onReviewYear={() => {}}
      isExpanded={false}
      onExpand={() => {}}
    />,
  );
  // With `replacesEvidence` set, this click only opens the question; `onSaveEvidence` would run
  // after it is confirmed.
  await screen.getByRole('button', { name: /Salvar par/ }).click();
  const question = screen.getByText('Substituir as imagens desta observação?');
  await expect.element(question).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  // The panel's key listener skips Escape while a `dialog[open]` is in the document, so the first
  // press must leave the timeline open.
  expect(close).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(close).toHaveBeenCalledOnce();
});
