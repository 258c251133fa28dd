export const launchAgentLabel = (appId: string) => `${appId}.runtime`;

/** What macOS registers a service by; the bare label registers nothing. */
export const launchAgentPlistName = (appId: string) => `${launchAgentLabel(appId)}.plist`;

export const autostartFileName = (appId: string) => `${appId}.desktop`;
