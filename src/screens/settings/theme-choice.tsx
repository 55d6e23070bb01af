import {ChoiceRow} from '../../ui/choice-row';
import type {ThemeMode} from '../../ui/theme';

interface ThemeChoiceProps {
  themeMode: ThemeMode;
  onChangeThemeMode: (themeMode: ThemeMode) => void;
  /** When "auto" is light and when dark. */
  line: string;
  isFlush?: boolean;
}

/** The new look is its own confirmation. */
export const ThemeChoice = ({themeMode, onChangeThemeMode, line, isFlush = false}: ThemeChoiceProps) => (
  <ChoiceRow
    label="Giao diện hiển thị"
    options={THEMES}
    value={themeMode}
    onChange={onChangeThemeMode}
    line={line}
    {...(isFlush && {style: {paddingHorizontal: 0}})}
  />
);

const THEMES = [
  {key: 'auto', label: 'Tự động'},
  {key: 'light', label: 'Sáng'},
  {key: 'dark', label: 'Tối'},
] as const;
