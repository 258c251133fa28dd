/** Names and addresses that belong to a deployment, not to the code. They stand here and nowhere else. */
export const product = {
  name: 'Orvelle',
  appId: 'example.orvelle.desktop',
  /** The scheme of links that open the application, without "://". */
  protocol: 'orvelle',
  webOrigin: 'https://orvelle.example',
  /** Where an installed application looks for its next version. */
  updateFeed: 'https://downloads.orvelle.example/desktop',
  supportEmail: 'support@orvelle.example',
} as const;
