import { useEffect, useState } from 'react';
import { planPageHeight, planPageWidth } from '../documents/planGeometry';

/** None after a zoom by hand. */
type PlanFitMode = 'fitWidth' | 'fitPage' | 'none';

interface PlanZoom {
  mode: PlanFitMode;
  /** Of the drawn page, in pixels. */
  width: number;
}

const planZoomStep = 1.25;
const planMinPreviewWidth = 480;
const planMaxPreviewWidth = 2 * planPageWidth;
/** Narrower than this the sheet's texts cannot be read; a phone scrolls sideways instead. */
const fitWidthFloor = 800;
const marginPx = 32;
/** What stands above and below the sheet. */
const surroundingHeightPx = 300;

export function computeFitWidth(): number {
  return Math.max(fitWidthFloor, Math.min(window.innerWidth - marginPx, planPageWidth));
}

export function computeFitPage(): number {
  const height = Math.max(300, window.innerHeight - surroundingHeightPx);
  const width = Math.round((height * planPageWidth) / planPageHeight);
  return Math.max(planMinPreviewWidth, Math.min(window.innerWidth - marginPx, width));
}

const fits = { fitWidth: computeFitWidth, fitPage: computeFitPage };

/** How large the plan is shown; a fitted one follows the window. */
export function usePlanZoom() {
  const [zoom, setZoom] = useState<PlanZoom>(() => ({ mode: 'fitWidth', width: computeFitWidth() }));
  useEffect(() => {
    const refit = () =>
      setZoom((current) =>
        current.mode === 'none' ? current : { mode: current.mode, width: fits[current.mode]() },
      );
    addEventListener('resize', refit);
    return () => removeEventListener('resize', refit);
  }, []);
  const zoomTo = (width: number) => setZoom({ mode: 'none', width });
  return {
    ...zoom,
    percent: Math.round((zoom.width / planPageWidth) * 100),
    isNativeSize: zoom.mode === 'none' && zoom.width === planPageWidth,
    fit: (mode: 'fitWidth' | 'fitPage') => setZoom({ mode, width: fits[mode]() }),
    zoomIn: () => zoomTo(Math.min(planMaxPreviewWidth, Math.round(zoom.width * planZoomStep))),
    zoomOut: () => zoomTo(Math.max(planMinPreviewWidth, Math.round(zoom.width / planZoomStep))),
    showNativeSize: () => zoomTo(planPageWidth),
  };
}
