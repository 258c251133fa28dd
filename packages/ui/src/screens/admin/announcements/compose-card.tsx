import type { AnnouncementReach } from '@orvelle/app-core/admin/admin-rows.ts';
import { AVAILABLE_PLACEHOLDERS } from '@orvelle/app-core/admin/announcement-placeholders.ts';
import { useAdminWrite } from '@orvelle/app-core/admin/use-admin-write.ts';
import { readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import { settleWrite } from '@orvelle/app-core/api/settle-write.ts';
import { useApiClient } from '@orvelle/app-core/api/use-api-client.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { stripHtml } from '@orvelle/utils/helpers/text.ts';
import { useRef, useState } from 'react';
import { toast } from 'sonner';
import { MarkdownEditor } from '../../../components/app/markdown-editor.tsx';
import { Button } from '../../../components/ui/button.tsx';
import { Checkbox } from '../../../components/ui/checkbox.tsx';
import { Label } from '../../../components/ui/label.tsx';
import { TextField } from '../../../components/ui/text-field.tsx';
import { useWrite } from '../../../hooks/use-write.ts';
import { STANDING } from '../../../lib/standing-toast.ts';
import { SectionCard } from '../../_shared/section-card.tsx';
import { CHANNELS } from './channels.ts';
import { usePlaceholderInsertion } from './use-placeholder-insertion.ts';

const SMS_MAX_LENGTH = 160;
const NO_CHANNELS = { inApp: false, email: false, sms: false };
const DOUBT_TOAST_ID = 'announcement-in-doubt';
/** How far the service's clock may be from this one. */
const CLOCK_SLACK_MS = 600_000;

export function ComposeCard({ counts }: { counts: AnnouncementReach | null }) {
  const t = useTranslations('screens.admin.announcements');
  const { announcements } = useApiClient().admin;
  const write = useWrite();
  const change = useAdminWrite();
  const [title, setTitle] = useState('');
  const [message, setMessage] = useState('');
  const [channels, setChannels] = useState(NO_CHANNELS);
  const insertion = usePlaceholderInsertion({ title, setTitle });
  const inDoubtSince = useRef<number>(null);

  const isSending = write.busyKinds.includes('broadcast');
  const isSendingTest = write.busyKinds.includes('test');
  const { length } = stripHtml(message);
  const isTooLong = channels.sms && length > SMS_MAX_LENGTH;
  const hasChannel = Object.values(channels).includes(true);
  const canSend = title.trim() !== '' && length > 0 && hasChannel && !isTooLong && !write.isBusy;

  const json = { title: title.trim(), message, channels };

  const sendTest = () =>
    write.runMutation(
      () => settleWrite(() => announcements.test.$post({ json }), null),
      { success: t('toasts.test_sent'), failed: t('toasts.test_failed') },
      'test',
    );

  /**
   * Tells from the history whether an announcement went out. There is no other way, since a broadcast carries
   * no key, and it can't be taken back.
   */
  async function isInHistory(since: number) {
    const { items } = await readAnswer(announcements.$get({ query: { limit: '10', offset: '0' } }));
    return items.some(
      (past) =>
        Date.parse(past.createdAt) > since - CLOCK_SLACK_MS &&
        past.title === title.trim() &&
        stripHtml(past.message) === stripHtml(message) &&
        CHANNELS.every(({ key, flag }) => past[flag] === channels[key]),
    );
  }

  const broadcast = () =>
    write.run(async () => {
      const earlier = inDoubtSince.current;
      const since = earlier ?? Date.now();
      const { outcome } = await change(
        // After a lost answer, the next try looks into the history first. It sends nothing if the
        // announcement is there, or if the history can't be read.
        async () =>
          earlier !== null && (await isInHistory(earlier)) ? { error: null } : announcements.$post({ json }),
        async () => {
          if (await isInHistory(since)) return true;
          throw new Error('The service may still be sending the announcement');
        },
      );
      if (outcome === 'in-doubt') {
        inDoubtSince.current = since;
        const description = t('toasts.in_doubt_hint');
        return void toast.warning(t('toasts.in_doubt'), { ...STANDING, id: DOUBT_TOAST_ID, description });
      }
      if (outcome !== 'ok') return void toast.error(t('toasts.send_failed'));
      toast.success(t('toasts.sent'));
      toast.dismiss(DOUBT_TOAST_ID);
      inDoubtSince.current = null;
      setTitle('');
      // The editor stays open while the announcement is sent, and may hold new words by now.
      setMessage((written) => (written === message ? '' : written));
      setChannels(NO_CHANNELS);
    }, 'broadcast');

  return (
    <SectionCard title={t('new_announcement')}>
      <TextField
        ref={insertion.titleInputRef}
        label={t('form.title_label')}
        placeholder={t('form.title_placeholder')}
        value={title}
        disabled={isSending}
        onChange={setTitle}
        onFocus={insertion.onTitleFocus}
        onBlur={insertion.onTitleBlur}
      />
      <div className="mt-1 flex flex-col gap-2">
        <p className="font-medium">{t('form.message_label')}</p>
        <MarkdownEditor
          ref={insertion.messageEditorRef}
          label={t('form.message_label')}
          placeholder={t('form.message_placeholder')}
          value={message}
          onChange={setMessage}
          onFocus={insertion.onMessageFocus}
        />
        <div className="flex flex-wrap items-center gap-1.5">
          <span className="text-muted-foreground">{t('form.placeholders_hint')}</span>
          {AVAILABLE_PLACEHOLDERS.map(({ key }) => (
            <Button
              key={key}
              variant="outline"
              size="xs"
              className="font-mono"
              // A press on a placeholder leaves the focus, and so the caret, in the
              // field that is being edited.
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => insertion.insertPlaceholder(key)}
            >
              {`{${key}}`}
            </Button>
          ))}
        </div>
      </div>
      <fieldset className="mt-1 flex flex-col gap-3">
        <legend className="mb-3 font-medium">{t('form.channels_label')}</legend>
        <div className="flex flex-wrap gap-x-6 gap-y-3">
          {CHANNELS.filter(({ isOffered }) => isOffered).map(({ key, label }) => (
            <Label key={key} className="figures font-normal">
              <Checkbox
                checked={channels[key]}
                disabled={isSending}
                onCheckedChange={(isTicked) => setChannels({ ...channels, [key]: isTicked })}
              />
              {counts?.[key] ? `${t(label)} (${counts[key]})` : t(label)}
            </Label>
          ))}
        </div>
        {channels.sms && (
          <p className={isTooLong ? 'text-destructive' : 'text-muted-foreground'}>
            {t('form.sms_length', { current: length, max: SMS_MAX_LENGTH })}
          </p>
        )}
        {!hasChannel && <p className="text-destructive">{t('form.channel_required')}</p>}
      </fieldset>
      <div className="flex flex-wrap justify-end gap-2">
        <Button
          variant="outline"
          disabled={!canSend}
          loading={isSendingTest}
          focusableWhenDisabled
          onClick={sendTest}
        >
          {t(isSendingTest ? 'sending_test' : 'send_test_button')}
        </Button>
        <Button disabled={!canSend} loading={isSending} focusableWhenDisabled onClick={broadcast}>
          {t(isSending ? 'sending' : 'send_button')}
        </Button>
      </div>
    </SectionCard>
  );
}
