/** "2026-12-27" as "27/12/2026". */
export const writeDay = (isoDay: string) => isoDay.split('-').reverse().join('/');
