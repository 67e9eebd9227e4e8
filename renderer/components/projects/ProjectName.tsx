import { useEditor } from '../../store/editor/useEditor.ts';
import { useProject } from '../../store/projects/useProject.ts';
import styles from './ProjectName.module.css';

/** The file that the current mode is saved to. */
export function ProjectName() {
  const mode = useEditor((state) => state.mode);
  const name = useProject(({ bindings }) => bindings[mode]?.name);
  // The room stays in a mode without a project, or the modes' buttons would move away under the pointer.
  const keepsRoom = useProject(({ bindings }) => Object.values(bindings).some(Boolean));
  return !keepsRoom ? null : (
    <div className={styles.room}>
      <div className={styles.name} title={name}>
        {name}
      </div>
    </div>
  );
}
