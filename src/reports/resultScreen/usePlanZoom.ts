import { useLayoutEffect, useState } from 'react';
import { planPageHeight, planPageWidth } from '../../documents/plans/planLayout';

/** None after a zoom by hand. */
type PlanFitMode = 'fitWidth' | 'fitPage' | 'none';

interface PlanZoom {
  mode: PlanFitMode;
  /** Of the drawn page, in pixels. */
  width: number;
}

const planZoomStep = 1.25;
const planMinPreviewWidth = 240;
const planMaxPreviewWidth = 2 * planPageWidth;

export interface PlanViewerZoom extends PlanZoom {
  viewerRef: (viewer: HTMLElement | null) => void;
  percent: number;
  isNativeSize: boolean;
  fit: (mode: 'fitWidth' | 'fitPage') => void;
  zoomIn: () => void;
  zoomOut: () => void;
  showNativeSize: () => void;
}

/** How large the plan is shown; a fitted one follows the viewer, which takes the `viewerRef`. */
export function usePlanZoom(): PlanViewerZoom {
  const [viewer, viewerRef] = useState<HTMLElement | null>(null);
  const [zoom, setZoom] = useState<PlanZoom>({ mode: 'fitWidth', width: planMinPreviewWidth });
  // Before the page is drawn, so that what stands below doesn't jump.
  useLayoutEffect(() => {
    if (!viewer) return;
    const follow = () =>
      setZoom((current) => (current.mode === 'none' ? current : fitTo(current.mode, viewer)));
    follow();
    const observer = new ResizeObserver(follow);
    observer.observe(viewer);
    return () => observer.disconnect();
  }, [viewer]);
  const zoomTo = (width: number) => setZoom({ mode: 'none', width });
  return {
    ...zoom,
    viewerRef,
    percent: Math.round((zoom.width / planPageWidth) * 100),
    isNativeSize: zoom.mode === 'none' && zoom.width === planPageWidth,
    fit: (mode) => viewer && setZoom(fitTo(mode, viewer)),
    zoomIn: () => zoomTo(Math.min(planMaxPreviewWidth, Math.round(zoom.width * planZoomStep))),
    zoomOut: () => zoomTo(Math.max(planMinPreviewWidth, Math.round(zoom.width / planZoomStep))),
    showNativeSize: () => zoomTo(planPageWidth),
  };
}

function fitTo(mode: 'fitWidth' | 'fitPage', viewer: HTMLElement): PlanZoom {
  // It is as tall as its sheet, up to what its style allows.
  const tallest = Number.parseFloat(getComputedStyle(viewer).maxHeight);
  return { mode, width: computePlanFit(mode, viewer.clientWidth, tallest) };
}

/** Around the sheet, two opposite sides together. */
const marginPx = 16;

/** The width at which the whole sheet is in sight, or the one that fills the viewer from side to side. */
function computePlanFit(mode: 'fitWidth' | 'fitPage', viewerWidth: number, viewerHeight: number) {
  const widest = Math.min(viewerWidth - marginPx, planPageWidth);
  const tallest = ((viewerHeight - marginPx) * planPageWidth) / planPageHeight;
  return Math.max(planMinPreviewWidth, Math.floor(mode === 'fitPage' ? Math.min(widest, tallest) : widest));
}
