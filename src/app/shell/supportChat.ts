import { settings } from '../../platform/settings';

/** The chat of the support line; a base address that ends its query with "=" takes the number as the value. */
export const supportChatLink = `${settings.supportChatBaseUrl}${
  settings.supportChatBaseUrl.endsWith('=') ? '' : '/'
}${settings.supportPhone}`;

export const supportChatText = 'Olá! Vim pelo app Velunor Mobile e preciso de ajuda.';

/** The chat address that opens with the message already written. */
export function supportChatAddress(chatLink = supportChatLink): string {
  return `${chatLink}${chatLink.includes('?') ? '&' : '?'}text=${encodeURIComponent(supportChatText)}`;
}
