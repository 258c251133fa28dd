/** Names and addresses that belong to a deployment, not to the code. They stand here and nowhere else. */
export const product = {
  name: 'Orvelle',
  appId: 'example.orvelle.desktop',
  /** The scheme of links that open the application, without "://". */
  protocol: 'orvelle',
  webOrigin: 'https://orvelle.example',
} as const;
