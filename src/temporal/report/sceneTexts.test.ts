/*
 * Checks the short texts printed beside a scene against a table of actual and expected strings.
 * The functions run while the table is built, so the test body only compares.
 */
import { expect, test } from 'vitest';
import { formatReportDate } from '../reportParts/reportDate';
import { formatFileSize, groupDigest, integrityLine, sceneMetadataLine, sceneSourceLine } from './sceneTexts';

// The sizes cover each unit: 1536 / 1024 gives "1,5 KB" and 2,621,440 / 1,048,576 gives "2,50 MB".
// The negative size gives an empty text, hence the bar at the end. An impossible date comes back
// as it was written.
test.each([
  [formatReportDate('2024-05-06'), '06/05/2024'],
  [formatReportDate('2024-13-45'), '2024-13-45'],
  [formatReportDate(' '), 'não informada'],
  [formatReportDate('verão de 2012'), 'verão de 2012'],
  [[0, 512, 1536, 2_621_440, -1].map(formatFileSize).join('|'), '0 B|512 B|1,5 KB|2,50 MB|'],
  [groupDigest('ABCDEF0123'), 'abcdef01 23'],
  [integrityLine({ sha256: 'ab' }), 'Integridade: hash registrado; não revalidado'],
  [integrityLine({}), ''],
  [sceneMetadataLine({ cloudCoverPct: 12.4 }), 'nuvens 12,4%'],
  [sceneMetadataLine({ spatialResolutionM: 30 }), '30,0 m'],
  [sceneMetadataLine({ spatialResolutionM: 0.03 }), '0,03 m'],
  [sceneMetadataLine({}), 'Metadados complementares não informados'],
  [sceneMetadataLine(undefined), 'Metadados não informados'],
  [sceneSourceLine({ provider: ' ', attribution: 'USGS' }), 'USGS'],
])('writes %s', (text, expected) => {
  expect(text).toBe(expected);
});
