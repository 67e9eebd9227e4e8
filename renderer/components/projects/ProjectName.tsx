import { useEditor } from '../../store/editor/useEditor.ts';
import { useProject } from '../../store/projects/useProject.ts';
import styles from './ProjectName.module.css';

/** The file that the current mode is saved to. */
export function ProjectName() {
  const mode = useEditor((state) => state.mode);
  const name = useProject(({ bindings }) => bindings[mode]?.name);
  return name === undefined ? null : (
    <div className={styles.room}>
      <div className={styles.name} title={name}>
        {name}
      </div>
    </div>
  );
}
