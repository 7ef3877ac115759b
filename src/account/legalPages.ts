/*
 * Builds the links to the legal pages from the configured site address, whose trailing slashes are
 * cut so that none is doubled.
 */
import { settings } from '../platform/settings';

const legalPagesAddress = settings.publicSiteUrl.replace(/\/+$/, '');

export const privacyPolicyUrl = `${legalPagesAddress}/legal/privacidade.html`;
export const accountDeletionPolicyUrl = `${legalPagesAddress}/legal/exclusao-conta.html`;
