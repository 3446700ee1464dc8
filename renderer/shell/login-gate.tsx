/*
 * Draws the window's content around signing in, from a session state and the keeper that acts on
 * it. While `state.isKnown` is false, a loader with a status text stands below the welcome text;
 * after that the sign-in part takes its place. The buttons only call the keeper: whether a login
 * is pending and what feedback there is are read from `state`, not kept here.
 */
import { Button, Loader, Text, Title } from '@mantine/core';
import { useEffect, useRef } from 'react';
import { product } from '../../shared/product.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import type { PageSessionKeeper, SessionState } from '../core/session/page-session-keeper.ts';
import { hasDesktopBridge } from '../core/transport/get-desktop-bridge.ts';
import { useOnlineStatus } from '../core/transport/online-status.ts';
import './login-gate.css';
import sharpLogo from './login-logo@2x.png?inline';
import logo from './login-logo.png?inline';
import { SessionNotice } from './session-notice.tsx';
import { StopNotice } from './stop-notice.tsx';

type Props = { state: SessionState; keeper: PageSessionKeeper };

/** What stands in the window while nobody is signed in, or while it is not known who is. */
export function LoginGate({ state, keeper }: Props) {
  const { t } = useTranslation();
  return (
    <main className="vostrel-desktop-login">
      <section className="vostrel-desktop-login__panel">
        <div className="vostrel-desktop-login__brand">
          <img
            className="vostrel-desktop-login__logo"
            src={logo}
            srcSet={`${sharpLogo} 2x`}
            width={64}
            height={64}
            alt=""
          />
          <span className="vostrel-desktop-login__wordmark">{product.name}</span>
        </div>
        <div>
          <Title order={1} size="h2">
            {t('desktopLogin.welcome')}
          </Title>
          <Text c="dimmed" mt={6}>
            {t('desktopLogin.description')}
          </Text>
        </div>
        <div className="vostrel-desktop-login__actions">
          {state.isKnown ? <SignIn state={state} keeper={keeper} /> : <Checking />}
        </div>
      </section>
    </main>
  );
}

function Checking() {
  const { t } = useTranslation();
  return (
    <div className="vostrel-desktop-login__status" role="status">
      <Loader size="xs" />
      <Text size="sm">{t('desktopLogin.checking')}</Text>
    </div>
  );
}

function SignIn({ state, keeper }: Props) {
  const { t } = useTranslation();
  // Being offline changes only the hint. The sign-in button stays enabled, as its `disabled`
  // depends on the bridge alone.
  const isOnline = useOnlineStatus();
  const { feedback, isLoginPending } = state;
  const signIn = useRef<HTMLButtonElement>(null);
  // Runs on mount and on each change of the pending flag. When a login ends, the cancel button,
  // which may have had the focus, is removed; moving the focus to the sign-in button keeps
  // keyboard users from losing their place. While a login is pending the focus is left alone.
  useEffect(() => {
    if (!isLoginPending) signIn.current?.focus();
  }, [isLoginPending]);
  // A pending login outranks the network: pending and offline shows `desktopLogin.pending`, idle
  // and offline shows `api.error.networkOffline`, idle and online shows
  // `desktopLogin.browserHint`.
  const idleHint = isOnline ? 'desktopLogin.browserHint' : 'api.error.networkOffline';
  const hint = isLoginPending ? 'desktopLogin.pending' : idleHint;
  return (
    <>
      <StopNotice className="vostrel-desktop-login__error" />
      {feedback && <SessionNotice className="vostrel-desktop-login__error" feedback={feedback} />}
      <Button
        ref={signIn}
        className="vostrel-desktop-login__submit"
        size="md"
        loading={isLoginPending}
        disabled={!hasDesktopBridge()}
        onClick={keeper.startDesktopLogin}
      >
        {t('desktopLogin.signIn')}
      </Button>
      {isLoginPending && (
        <Button
          className="vostrel-desktop-login__cancel"
          variant="default"
          size="md"
          onClick={keeper.cancelDesktopLogin}
        >
          {t('common.cancel')}
        </Button>
      )}
      {/* One element for all hints: screen readers only read a change aloud in a region that was there before. */}
      <Text
        className={isLoginPending ? 'vostrel-desktop-login__pending' : 'vostrel-desktop-login__hint'}
        size="sm"
        c="dimmed"
        role="status"
      >
        {t(hint)}
      </Text>
    </>
  );
}
