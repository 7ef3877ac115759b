import { useEffect, useMemo, useState } from 'react';
import type { MemorialModel } from '../../core/records';
import { buildPlanRenderOptions, captureProjectSatelliteImage } from '../../documents/exportPlans';
import { planPageHeight, planPageWidth } from '../../documents/plans/planLayout';
import { renderPremiumPlanSvg } from '../../documents/plans/premium/planPremium';
import type { SatelliteCapture } from '../../platform/pictures/satelliteCapture';
import { exportThemeKey } from '../../print/planThemes';
import type { DrawnProperty } from '../exportProject';
import styles from './PlanPreview.module.css';

interface PlanPreviewProps extends DrawnProperty {
  /** Pixels. */
  width?: number;
  /** A picture that is already there: none is captured then. */
  presetSat?: SatelliteCapture | null;
}

/** The plan's first page as it will be printed. */
export function PlanPreview({
  polygon,
  info,
  coordSystem,
  companyInfo,
  width = 900,
  presetSat,
}: PlanPreviewProps) {
  const capture = useProjectCapture(polygon, coordSystem, presetSat);
  const page = useMemo(() => {
    try {
      const options = buildPlanRenderOptions(companyInfo, capture);
      return renderPremiumPlanSvg(polygon, info, coordSystem, companyInfo, exportThemeKey, options);
    } catch {
      // The validation above the sheet says what is wrong with a perimeter that can't be drawn.
      return '';
    }
  }, [polygon, info, coordSystem, companyInfo, capture]);
  // Parsed once: a change of size only changes the style, however many vertices the sheet has.
  const markup = useMemo(() => ({ __html: page }), [page]);
  if (!page) return null;
  const height = Math.round((width * planPageHeight) / planPageWidth);
  // The generator escapes every text of the user.
  return <div className={styles.page} style={{ width, height }} dangerouslySetInnerHTML={markup} />;
}

function useProjectCapture(
  polygon: MemorialModel,
  coordinateSystem: string,
  presetSat?: SatelliteCapture | null,
) {
  const [capture, setCapture] = useState<SatelliteCapture | null>(null);
  useEffect(() => {
    if (presetSat) return;
    let isCurrent = true;
    void captureProjectSatelliteImage(polygon, coordinateSystem).then((answer) => {
      if (isCurrent) setCapture(answer);
    });
    return () => {
      isCurrent = false;
    };
  }, [polygon, coordinateSystem, presetSat]);
  return presetSat ?? capture;
}
