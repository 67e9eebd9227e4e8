import { Icon, type IconProps } from '../controls/Icons.tsx';

/** A speech bubble with two eyes. */
export const DiscordIcon = (props: IconProps) => (
  <Icon {...props}>
    <path
      fillRule="evenodd"
      d="M4.2 2.5h7.6A2.7 2.7 0 0 1 14.5 5.2v5.1a2.7 2.7 0 0 1-2.7 2.7H9.6l-2.3 1.9a.5.5 0 0 1-.82-.39V13H4.2a2.7 2.7 0 0 1-2.7-2.7V5.2a2.7 2.7 0 0 1 2.7-2.7Zm1.5 4a1.15 1.15 0 1 0 0 2.3 1.15 1.15 0 0 0 0-2.3Zm4.6 0a1.15 1.15 0 1 0 0 2.3 1.15 1.15 0 0 0 0-2.3Z"
    />
  </Icon>
);
