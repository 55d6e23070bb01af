/*
 * Lets the driver choose how an offer is answered, and write, change or delete templates of his
 * own. Choosing a row reports its id and closes the sheet; the templates themselves belong to the
 * owner, who gets the whole new list after a change and passes it back as a prop. Local state is
 * only the draft in the editor and its error: while there is a draft, the editor takes the place
 * of the button for a new template, and a request to close ends the draft before the sheet.
 */
import {useEffect, useRef, useState} from 'react';
import {type ScrollView, View} from 'react-native';
import {
  DEFAULT_BASE_REPLY_TEXT,
  describeReplyTemplateLabel,
  knownTemplateId,
  MAX_CUSTOM_REPLY_TEMPLATES,
  previewTemplateForUi,
  SYSTEM_REPLY_TEMPLATES,
} from '../../ride/smart-reply';
import type {CustomReplyTemplate} from '../../store/reply-templates';
import {Button, IconButton} from '../../ui/button';
import {Card} from '../../ui/card';
import {confirmLoss} from '../../ui/confirm-loss';
import {useAsk} from '../../ui/dialog';
import {hapticLight, hapticSuccess, hapticWarning, withHaptic} from '../../ui/haptics';
import {EditPencilIcon, PlusIcon, TrashIcon} from '../../ui/icons';
import {ListRow} from '../../ui/list-row';
import {Section} from '../../ui/section';
import {Sheet} from '../../ui/sheet';
import {SPACE, themed} from '../../ui/theme';
import {useOverlayToast} from '../../ui/toast';
import {Txt} from '../../ui/txt';
import {VisibleScrollView} from '../../ui/visible-scroll-view';
import {findEdited, hasChanged, NEW_TEMPLATE, saveDraft, type TemplateDraft} from './template-draft';
import {TemplateEditor} from './template-editor';

interface PickerProps {
  onClose: () => void;
  title?: string;
  subtitle?: string | undefined;
  /** For a group, which may follow the choice that was made for all. */
  allowInheritGlobal?: boolean;
  /**
   * Matters only where allowInheritGlobal is set: it shows what the group would send if it
   * followed the common choice. Without it, 'sys_none' is assumed.
   */
  globalTemplateId?: string;
  /** Null: the group follows that choice. */
  selectedTemplateId: string | null;
  /** What accepts a ride where no template says otherwise. */
  baseReplyText: string;
  /**
   * Nothing here keeps its own list for display, so a saved change shows only once the owner
   * passes the new list back. Its length also decides whether another template may be started.
   */
  customTemplates: readonly CustomReplyTemplate[];
  /**
   * Gets null for the row that follows the common choice. The sheet closes right after the call.
   */
  onSelectTemplate: (id: string | null) => void;
  /** Gets all of them after each change. */
  onSaveCustomTemplates: (templates: readonly CustomReplyTemplate[]) => void;
}

/** How the answer to an offer is worded: as the app does it, or as the driver has written it himself. */
export function ReplyTemplatePickerModal(props: PickerProps) {
  const {onClose, title = 'Mẫu trả lời', subtitle, customTemplates, onSelectTemplate, onSaveCustomTemplates} = props;
  const styles = useStyles();
  const ask = useAsk();
  const {showToast} = useOverlayToast();
  // Null while no editor is open. A draft without an editingId is a new template; one with it
  // changes the template of that id.
  const [draft, setDraft] = useState<TemplateDraft | null>(null);
  const [error, setError] = useState<string>();
  const scroller = useRef<ScrollView>(null);
  // A ref and not a state, because a new position should be remembered without drawing the sheet
  // again.
  const editorTop = useRef(0);
  // Lets remove see the list as it stands after its question is answered. The customTemplates that
  // it closed over are those of the render in which the button was pressed.
  const newest = useRef(customTemplates);
  useEffect(() => {
    newest.current = customTemplates;
  }, [customTemplates]);
  // A blank text falls back to the default. The result also replaces the raw prop for Choices, so
  // the title of the first row and the previews speak of the same words.
  const baseReplyText = props.baseReplyText.trim() || DEFAULT_BASE_REPLY_TEXT;
  // Falsy for a new template. It decides the wording of the editor and of its save button, "Lưu
  // thay đổi" or "Lưu & áp dụng".
  const edited = draft && findEdited(draft, customTemplates);

  // A plain string that stays the same while the driver types, so the scrolling below runs when an
  // editor opens or moves to another template, but not at each key.
  const opened = draft && (draft.editingId ?? 'new');
  useEffect(() => {
    if (!opened) return;
    const timer = setTimeout(() => scroller.current?.scrollTo({y: editorTop.current}), 80); // Once it stands there.
    // A draft that is closed or exchanged within the 80 milliseconds takes its scroll with it.
    return () => clearTimeout(timer);
  }, [opened]);

  // Opening, switching and closing the editor all pass through here, so the error of one draft
  // never shows beside another. Typing sets the draft directly and deals with the error itself.
  function edit(next: TemplateDraft | null) {
    setDraft(next);
    setError(undefined);
  }

  /** Closes the editor first where it is open. */
  async function requestClose() {
    if (!draft) return onClose();
    // Asks only if something would be lost; an untouched draft closes with no more than a light
    // tap.
    if (hasChanged(draft, customTemplates)) {
      const isSure = await confirmLoss(ask, {
        title: 'Bỏ mẫu đang soạn?',
        message: 'Nội dung mẫu trả lời chưa được lưu sẽ bị mất.',
        keep: 'Tiếp tục soạn',
        lose: 'Bỏ thay đổi',
      });
      // Leaves both the draft and the sheet as they are.
      if (!isSure) return;
    } else {
      hapticLight();
    }
    // Ends only the draft. The sheet stays, and the next request, now without a draft, calls
    // onClose.
    edit(null);
  }

  function save() {
    if (!draft) return;
    const saved = saveDraft(draft, customTemplates);
    // The result holds either an error or the new list. After an error the editor stays open with
    // all that was typed, and nothing is passed to the owner.
    if ('error' in saved) {
      hapticWarning();
      setError(saved.error);
      return;
    }
    // Goes out before the new id is selected, because a selected id is looked up among the custom
    // templates and has to be found there.
    onSaveCustomTemplates(saved.templates);
    hapticSuccess();
    edit(null);
    // Only a new template brings an id. It is chosen at once and the sheet closes, while a changed
    // template leaves the choice alone and the sheet open, with a toast as the answer.
    if (saved.newId) {
      onSelectTemplate(saved.newId);
      onClose();
    } else {
      showToast('✓ Đã cập nhật mẫu trả lời.', 'success');
    }
  }

  // Waits for the driver's answer before it changes anything, so what it needs afterwards may have
  // moved on in the meantime.
  async function remove({id, name}: CustomReplyTemplate) {
    const isSure = await confirmLoss(ask, {
      title: `Xoá mẫu trả lời “${name}”?`,
      message: 'Mẫu này sẽ bị xoá khỏi danh sách mẫu của bạn.',
      lose: 'Xoá',
    });
    if (!isSure) return;
    hapticWarning();
    onSaveCustomTemplates(newest.current.filter(one => one.id !== id)); // A backup may have come while he was asked.
    // Otherwise the editor would go on with a template that is no longer in the list. A draft of
    // another template stays open.
    if (draft?.editingId === id) edit(null);
    showToast('Đã xoá mẫu trả lời.', 'warning');
  }

  return (
    <Sheet
      ground="page"
      scrolls={false}
      title={title}
      line={subtitle}
      closeLabel="Đóng chọn mẫu trả lời"
      onClose={() => void requestClose()}
      error={error}
      footer={
        draft && (
          <>
            <Button big label="Huỷ" onPress={() => edit(null)} style={styles.share} />
            <Button
              big
              look="primary"
              haptic={false}
              label={edited ? 'Lưu thay đổi' : 'Lưu & áp dụng'}
              onPress={save}
              style={styles.share}
            />
          </>
        )
      }
    >
      <VisibleScrollView inSheet ref={scroller} contentContainerStyle={styles.content}>
        <Choices {...props} baseReplyText={baseReplyText} draft={draft} onEdit={edit} onRemove={remove} />
        {draft ? (
          <View
            onLayout={({nativeEvent}) => {
              // Measured from the top of the scrolled content, which is what scrollTo expects. It
              // is reported again when the choices above grow or shrink.
              editorTop.current = nativeEvent.layout.y;
            }}
          >
            <TemplateEditor
              title={edited ? 'Chỉnh sửa mẫu trả lời' : 'Tạo mẫu trả lời mới'}
              draft={draft}
              baseReplyText={baseReplyText}
              onChange={patch => {
                // The patch holds only the changed fields, so typing a name keeps the content and
                // the editingId.
                setDraft({...draft, ...patch});
                // An error stays while only the name changes and goes as soon as the content is
                // touched.
                if ('content' in patch) setError(undefined);
              }}
              onError={setError}
            />
          </View>
        ) : (
          <Button
            icon={PlusIcon}
            label="Tự tạo mẫu"
            disabled={customTemplates.length >= MAX_CUSTOM_REPLY_TEMPLATES}
            onPress={() => edit(NEW_TEMPLATE)}
          />
        )}
      </VisibleScrollView>
    </Sheet>
  );
}

interface ChoicesProps extends PickerProps {
  /**
   * Used here only to mark the row whose template is in the editor.
   */
  draft: TemplateDraft | null;
  onEdit: (draft: TemplateDraft) => void;
  onRemove: (template: CustomReplyTemplate) => void;
}

/**
 * Draws the rows as one radio group over three cards: the common choice with the plain text, the
 * templates of the system, and those of the driver. All rows get their mark and their press from
 * the same helper, so a new kind of row needs only an id and a description.
 */
function Choices(props: ChoicesProps) {
  const {allowInheritGlobal = false, globalTemplateId = 'sys_none', selectedTemplateId, baseReplyText} = props;
  const {customTemplates, onSelectTemplate, onClose, draft, onEdit, onRemove} = props;
  const styles = useStyles();
  // An id that is no longer known, such as that of a deleted template, must not leave the group
  // without a mark. It falls back to null, the row that follows the common choice, where that row
  // exists, and to 'sys_none' elsewhere. This affects only what is shown; the owner is not told.
  const selectedId = knownTemplateId(selectedTemplateId, customTemplates) ?? (allowInheritGlobal ? null : 'sys_none');
  // Spread into a row, this gives it its mark and its press. Null equals null, so the row for the
  // common choice needs no case of its own.
  const choice = (id: string | null) => ({
    chosen: id === selectedId,
    onPress: withHaptic(() => {
      onSelectTemplate(id);
      onClose();
    }),
  });
  // Puts each line on its own row and ends with the words that would be sent. The driver's own
  // templates pass no lines, so they show the preview alone.
  const describe = (id: string, ...lines: string[]) => (
    <>
      {lines.map(line => `${line}\n`)}
      <Txt kind="tag" tone="accent">
        Gửi: {previewTemplateForUi(id, baseReplyText, customTemplates)}
      </Txt>
    </>
  );
  return (
    <View role="radiogroup" aria-label="Mẫu trả lời">
      <Card style={styles.first}>
        {allowInheritGlobal && (
          <ListRow
            {...choice(null)}
            title="Theo cài đặt chung"
            line={describe(
              globalTemplateId,
              `Đang dùng: ${describeReplyTemplateLabel(globalTemplateId, customTemplates, baseReplyText, 'global')}`,
            )}
          />
        )}
        <ListRow
          {...choice('sys_none')}
          title={`Chỉ gửi chữ mặc định (“${baseReplyText}”)`}
          line={describe('sys_none', 'Không ghép thêm tên người đăng hay mã số cuốc')}
        />
      </Card>
      <Section label="MẪU HỆ THỐNG">
        <Card>
          {SYSTEM_REPLY_TEMPLATES.map(({id, title, sampleContextLabel}) => (
            <ListRow key={id} {...choice(id)} title={title} line={describe(id, sampleContextLabel)} />
          ))}
        </Card>
      </Section>
      <Section label={`MẪU CỦA BẠN (${customTemplates.length}/${MAX_CUSTOM_REPLY_TEMPLATES})`}>
        {customTemplates.length > 0 && (
          <Card>
            {customTemplates.map(template => {
              // The name and the content are copied into the draft, so typing in the editor leaves
              // the row and its preview unchanged until the draft is saved.
              const {id, name, content} = template;
              return (
                <View key={id} style={[styles.own, draft?.editingId === id && styles.edited]}>
                  <View style={styles.share}>
                    <ListRow {...choice(id)} title={name} line={describe(id)} />
                  </View>
                  <Button
                    small
                    look={draft?.editingId === id ? 'accent' : 'plain'}
                    icon={EditPencilIcon}
                    label="Sửa"
                    aria-label={`Sửa mẫu ${name}`}
                    onPress={() => onEdit({editingId: id, name, content})}
                  />
                  <IconButton
                    bare
                    icon={TrashIcon}
                    tone="bad"
                    label={`Xoá mẫu ${name}`}
                    onPress={() => onRemove(template)}
                  />
                </View>
              );
            })}
          </Card>
        )}
      </Section>
    </View>
  );
}

/**
 * One style of equal growth serves two places: it splits the footer evenly between its two
 * buttons, and it gives the row of an own template all the width that its edit and delete buttons
 * leave.
 */
const useStyles = themed(colors => ({
  content: {paddingTop: SPACE.xs, paddingHorizontal: SPACE.lg, paddingBottom: SPACE.lg},
  first: {marginBottom: SPACE.xl},
  own: {flexDirection: 'row', alignItems: 'center', paddingRight: SPACE.sm},
  edited: {backgroundColor: colors.surfacePressed},
  share: {flex: 1},
}));
