/** The live chat. A provider's presence is the switch; configure one at a time. */
export interface SupportConfig {
  readonly chatwoot?: { readonly baseUrl: string; readonly websiteToken: string };
  readonly crisp?: { readonly websiteId: string };
  readonly enableInDev?: boolean;
}

export const supportConfig: SupportConfig = {};
