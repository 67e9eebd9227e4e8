import { DEMO_USER_EMAIL } from '../../../shared/account/demoUser.ts';

/** Shown while a demo build runs without a signed-in user; its address marks it wherever the account is looked at. */
export const DEMO_PROFILE = {
  user: { id: 'demo', email: DEMO_USER_EMAIL, name: 'Demo' },
  balance: 0,
};
