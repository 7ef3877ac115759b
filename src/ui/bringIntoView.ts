/** As the `ref` of a message that answers a button: it may stand outside the part of a long screen that is seen. */
export const bringIntoView = (message: HTMLElement | null) => message?.scrollIntoView({ block: 'nearest' });
