import type { CDPSession, Page } from 'playwright-core';

/** How much slower than this machine a usual phone is; a cheap one is slower still. */
export const slowdown = 4;
export const phoneSlowdown = 6;

/** Lets the page's processor take so many times as long; with 1 it has its own pace again. */
export const slowDown = (devtools: CDPSession, rate: number) =>
  devtools.send('Emulation.setCPUThrottlingRate', { rate });

interface MapPlace {
  lat: number;
  lon: number;
  zoom: number;
}

/** The map opens there when it is opened next. */
export const beginMapAt = (page: Page, place: MapPlace) =>
  page.evaluate((start) => localStorage.setItem('velunor:map:flyto:v1', JSON.stringify(start)), place);
