import { useAuth } from '../../store/account/useAuth.ts';
import { type ScheduleContext, useSchedule } from '../../store/exports/useSchedule.ts';
import { Button } from '../controls/Button.tsx';

interface ScheduleButtonProps {
  title: string;
  /** Null while no clip is selected. */
  context: (() => ScheduleContext) | null;
}

/** Opens the posting dialog; accounts without social scheduling don't see it. */
export function ScheduleButton({ title, context }: ScheduleButtonProps) {
  if (!useAuth((state) => state.socialScheduling)) return null;
  return (
    <Button
      look="link"
      title={context ? title : 'Select a clip first — there is nothing to schedule yet'}
      aria-disabled={!context || undefined}
      onClick={() => context && useSchedule.getState().openDialog(context())}
    >
      Schedule
    </Button>
  );
}
