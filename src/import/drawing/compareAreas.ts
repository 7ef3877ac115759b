/** Areas that differ by a smaller share are the same. */
const sameAreaShare = 0.01;

export const isLargerArea = (area: number, other: number) => area > other * (1 + sameAreaShare);

export const isSameArea = (area: number, other: number) =>
  !isLargerArea(area, other) && !isLargerArea(other, area);

/** A smaller share of the largest area is a house or a sliver. */
const houseShare = 0.01;

export const isLotSized = (area: number, largest: number) => area >= largest * houseShare;
