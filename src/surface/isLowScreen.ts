const lowBelowPx = 700;

/** Whether bars over the map have to fold, or they would cover what the surveyor looks at. */
export const isLowScreen = () => window.innerHeight < lowBelowPx;
