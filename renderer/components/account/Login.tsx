/*
 * Draws the sign-in screen, with one form that serves both signing in and creating an account. The
 * current mode picks the texts, the extra name field, the password rules and hints given to the
 * browser, and which store action a submit calls. The typed values live here, while progress and
 * errors come from the auth store. Google sign-in finishes in the browser, so the screen offers a
 * way to cancel while it waits. Server trouble and a sign-in error have separate lines and can
 * both be on show.
 */
import { type FormEvent, useState } from 'react';
import { lumvex } from '../../../bridge/client.ts';
import { MIN_PASSWORD_LENGTH } from '../../../shared/account/password.ts';
import { openDiscord } from '../../lib/account/community.ts';
import { currentDeviceNoun } from '../../lib/account/deviceNoun.ts';
import { passwordResetUrl } from '../../lib/api/api.ts';
import { useAuth } from '../../store/account/useAuth.ts';
import { Button } from '../controls/Button.tsx';
import styles from './Login.module.css';

/**
 * The keys are also the type of `mode`, so a new mode begins with an entry here; the two-way
 * checks on `mode` below need a look then too.
 */
const TEXTS = {
  signIn: {
    heading: 'Sign in',
    sub: 'Welcome back.',
    submit: 'Sign in',
    other: 'New here? Create an account',
  },
  create: {
    heading: 'Create account',
    sub: 'One long recording in, the best short clips out.',
    submit: 'Create account',
    other: 'Have an account? Sign in',
  },
};

/** What stands in front of the editor until an account is known. */
export function Login() {
  // Switching the mode leaves the typed address and password in place, because their state sits
  // beside it and not in the fields.
  const [mode, setMode] = useState<keyof typeof TEXTS>('signIn');
  const [name, setName] = useState('');
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  // The store's `loading` doesn't tell which sign-in is running, so this remembers that the Google
  // button was the one pressed.
  const [googlePending, setGooglePending] = useState(false);
  const { loading, error, trouble, signIn, signUp, googleSignIn, cancelGoogleSignIn } = useAuth();
  const text = TEXTS[mode];
  // Both parts are needed. `googlePending` stays true after a Google attempt ends, and `loading`
  // is also true for a password sign-in. Once a Google attempt fails, `loading` turns false and
  // the button gets its usual text back.
  const waitingForGoogle = loading && googlePending;

  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    // Clears what an earlier Google attempt left behind; otherwise the loading of this submit
    // would show the "check your browser" text and a cancel link.
    setGooglePending(false);
    if (mode === 'signIn') void signIn(email, password);
    else void signUp(email, password, name || (email.split('@')[0] ?? ''));
  };

  return (
    <div className={styles.screen}>
      <aside className={styles.story}>
        <strong className={styles.word}>Tessary</strong>
        <div>
          <h1>
            Cut and caption <span>short-form</span> video, <em>right on your {currentDeviceNoun()}.</em>
          </h1>
          <p>
            Drop a talking-head clip. Tessary trims the dead air, reframes to 9:16 on your face, and burns
            karaoke captions — the video never leaves your machine.
          </p>
        </div>
        <div className={styles.bars} aria-hidden="true">
          <i />
          <i />
          <i />
        </div>
      </aside>

      <main className={styles.side}>
        <form className={styles.form} onSubmit={submit}>
          <header>
            <h2>{text.heading}</h2>
            <p>{text.sub}</p>
          </header>
          <p className={styles.notice}>Free tokens to start — they arrive once you verify your email.</p>

          <Button
            disabled={loading}
            onClick={() => {
              // Set before the sign-in starts, so the waiting text and the cancel link are ready
              // as soon as `loading` turns true.
              setGooglePending(true);
              void googleSignIn();
            }}
          >
            {waitingForGoogle ? 'Finish signing in — check your browser…' : 'Continue with Google'}
          </Button>
          {waitingForGoogle && (
            <Button
              look="link"
              onClick={() => {
                // Takes the waiting text and this link away at once, without waiting for the store
                // to finish cancelling.
                setGooglePending(false);
                void cancelGoogleSignIn();
              }}
            >
              Cancel Google sign-in
            </Button>
          )}
          <div className={styles.or}>or</div>

          {mode === 'create' && (
            <label>
              Name
              <input
                placeholder="Your name"
                autoComplete="name"
                value={name}
                onChange={(event) => setName(event.target.value)}
              />
            </label>
          )}
          <label>
            Email
            <input
              type="email"
              required
              placeholder="you@example.com"
              autoComplete="email"
              value={email}
              onChange={(event) => setEmail(event.target.value)}
            />
          </label>
          <div className={styles.field}>
            <label htmlFor="password">Password</label>
            <input
              id="password"
              type="password"
              required
              // The server refuses a shorter one, and the error line would blame the address.
              minLength={mode === 'create' ? MIN_PASSWORD_LENGTH : undefined}
              placeholder="••••••••"
              autoComplete={mode === 'signIn' ? 'current-password' : 'new-password'}
              value={password}
              onChange={(event) => setPassword(event.target.value)}
            />
            {/* After the field: Tab goes from the address straight to the password. */}
            {mode === 'signIn' && (
              <Button look="link" onClick={() => void lumvex().openExternal(passwordResetUrl())}>
                Forgot password?
              </Button>
            )}
          </div>

          {trouble && (
            <p role="status" className={styles.trouble}>
              {trouble}
            </p>
          )}
          {error && (
            <p role="alert" className={styles.error}>
              {error}
            </p>
          )}
          <Button look="main" type="submit" disabled={loading}>
            {loading ? '…' : text.submit}
          </Button>
          <footer>
            <Button look="link" onClick={() => setMode(mode === 'signIn' ? 'create' : 'signIn')}>
              {text.other}
            </Button>
            <Button look="link" onClick={openDiscord}>
              Need help? Join our Discord
            </Button>
          </footer>
        </form>
      </main>
    </div>
  );
}
