/** Consent is assumed only where it is known not to need asking. In doubt the box shows, unticked. */
export function marketingConsentPolicy(geo: { geoSettled: boolean; isGdprCountry: boolean }) {
  const isAssumed = geo.geoSettled && !geo.isGdprCountry;
  return { showConsent: !isAssumed, defaultOptIn: isAssumed };
}
