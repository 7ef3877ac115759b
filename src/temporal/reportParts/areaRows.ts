/** The data from which the reports' charts and maps are drawn. */

/** A ring of positions, each with its longitude and latitude. */
export type MapRing = readonly (readonly number[])[];

export interface YearAreaRow {
  year: number;
  areaHa: number;
  count: number;
  color: string;
  consolidated: boolean;
  pctOfProperty: number;
  classes: string[];
}

export interface ClassAreaRow {
  className: string;
  areaHa: number;
  count: number;
  pctOfDeforested: number;
}

export interface TypeAreaRow<Category extends string = string> {
  category: Category;
  label: string;
  color: string;
  areaHa: number;
  count: number;
  pctOfTotal: number;
}

export interface CumulativeRow {
  year: number;
  areaHa: number;
  cumulativeHa: number;
  cumulativePct: number;
}
