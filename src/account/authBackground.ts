/** The ground of every account screen. */
export const authBackground = 'linear-gradient(165deg, #0a1628 0%, #0f1e3c 50%, #142a52 100%)';
