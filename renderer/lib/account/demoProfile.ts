import { DEMO_USER_EMAIL } from '../../../shared/account/demoUser.ts';

/** The profile of a demo build without a signed-in user. Code recognises it by its email address. */
export const DEMO_PROFILE = {
  user: { id: 'demo', email: DEMO_USER_EMAIL, name: 'Demo' },
  balance: 0,
};
