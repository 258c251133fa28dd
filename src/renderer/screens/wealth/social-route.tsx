import { readSocial, SOCIAL_KEY } from '@orvelle/app-core/wealth/social/social-reads.ts';
import { WealthScreen } from '@orvelle/ui/components/wealth/loader/wealth-screen.tsx';
import { SocialView } from '@orvelle/ui/components/wealth/social/social-view.tsx';
import { useSocialDesk } from '@orvelle/ui/components/wealth/social/use-social-desk.ts';

export function WealthSocialRoute() {
  const desk = useSocialDesk();
  return (
    <WealthScreen
      queryKey={SOCIAL_KEY}
      load={() => desk.load(readSocial)}
      readsAfresh
      failureText="wealth.social.load_failed"
    >
      {(data) => <SocialView {...data} />}
    </WealthScreen>
  );
}
