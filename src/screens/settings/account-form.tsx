/*
 * Holds the login and registration form: a hook with the state and the submit, the fields that
 * show it, and a submit button kept apart so that it can sit in the sheet's footer. Both
 * components work on the one object the hook returns, so they must be given the same form. A
 * submit checks the fields first, then runs the register or login handler under a busy mark, and
 * ends with the password cleared or an error shown. Typing, switching the mode and a new attempt
 * that passes the check clear the old error.
 */
import {useRef, useState} from 'react';
import {StyleSheet, type TextInput, View} from 'react-native';
import {Button} from '../../ui/button';
import {useAsk} from '../../ui/dialog';
import {hapticLight, hapticSuccess} from '../../ui/haptics';
import {EyeIcon, EyeOffIcon, LockIcon, PhoneIcon, UserIcon} from '../../ui/icons';
import {Notice} from '../../ui/notice';
import {TextField} from '../../ui/text-field';
import {SPACE} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {useBusy} from '../../ui/use-busy';
import {useIsShown} from '../../ui/use-is-shown';
import type {AccountHandlers} from './account-card';
import {type AccountForm, findFormFault, formatAccountErrorVi, readPhone} from './account-texts';

/**
 * Derived from the hook, so a change to what it returns reaches both components through the type
 * checker.
 */
type Form = ReturnType<typeof useAccountForm>;

/** What the driver types to get into his account. It outlives the login, but for the password. */
export function useAccountForm({onRegister, onLogin}: AccountHandlers) {
  const [isRegistering, setRegistering] = useState(false);
  // displayName is kept in login mode too, but is neither checked nor sent there.
  const [typed, setTyped] = useState<AccountForm>({phone: '', displayName: '', password: ''});
  const [showsPassword, setShowsPassword] = useState(false);
  const [busy, run] = useBusy<'submit'>();
  const [error, setError] = useState<string | null>(null);
  // The keys match those of AccountForm, so the field named by a fault picks its input directly.
  // The name's ref is null while logging in, as its field is not rendered then; hence the optional
  // calls to focus.
  const inputs = {
    phone: useRef<TextInput>(null),
    displayName: useRef<TextInput>(null),
    password: useRef<TextInput>(null),
  };
  const isShown = useIsShown();

  // Phone and name stay. It runs after a successful submit and again on a confirmed logout, when
  // the form is about to be shown once more.
  function forgetPassword() {
    setTyped(before => ({...before, password: ''}));
    setShowsPassword(false);
    setError(null);
  }

  async function handleSubmit() {
    // Checked before the busy mark is set, so a faulty form does not reach a handler. With phone
    // "0912345678" and password "abc" the fault names "password": its text is shown and that input
    // gets the focus.
    const fault = findFormFault(typed, isRegistering);
    if (fault) {
      setError(fault.text);
      inputs[fault.field].current?.focus();
      return;
    }
    await run('submit', async () => {
      hapticLight();
      setError(null);
      // The phone goes out without separators, "091 234.56-78" as "0912345678". The name is
      // trimmed, but the password is sent exactly as typed, since blanks may belong to it.
      const [phone, {password, displayName}] = [readPhone(typed.phone), typed];
      try {
        await (isRegistering ? onRegister(phone, password, displayName.trim()) : onLogin(phone, password));
        // isShown is read after the wait, as the form may have gone meanwhile. The password is
        // cleared in either case.
        if (isShown.current) hapticSuccess();
        forgetPassword();
      } catch (failure) {
        // The typed password is kept after a failure, so the driver can correct it instead of
        // starting again.
        setError(formatAccountErrorVi(failure));
      }
    });
  }

  return {
    isRegistering,
    typed,
    showsPassword,
    isBusy: busy !== null,
    error,
    inputs,
    // Builds on the latest state rather than on this render's copy, so two fields filled in one
    // go, as by autofill, do not overwrite each other.
    type(field: keyof AccountForm, text: string) {
      setTyped(before => ({...before, [field]: text}));
      setError(null);
    },
    // What was typed survives the switch, the password included, but it is hidden again.
    toggleRegistering() {
      setRegistering(!isRegistering);
      setShowsPassword(false);
      setError(null);
    },
    togglePassword: () => setShowsPassword(!showsPassword),
    forgetPassword,
    handleSubmit,
  };
}

/** The sheet's footer: there neither keyboard nor holder hides it. */
export function SubmitButton({form: {isRegistering, isBusy, handleSubmit}}: {form: Form}) {
  const [label, busyLabel] = isRegistering
    ? ['Đăng ký tài khoản', 'Đang tạo tài khoản...']
    : ['Đăng nhập', 'Đang đăng nhập...'];
  // The button's own haptic is off because handleSubmit gives one itself once the check has
  // passed.
  return (
    <Button
      look="primary"
      big
      label={isBusy ? busyLabel : label}
      busy={isBusy}
      haptic={false}
      onPress={() => void handleSubmit()}
      style={styles.submit}
    />
  );
}

export function AccountFormFields({form}: {form: Form}) {
  const ask = useAsk();
  const {isRegistering, typed, showsPassword, isBusy, error, inputs, type, handleSubmit} = form;
  // Ties ref, value and change handler to one name, so that a field cannot show one value and
  // write to another.
  const field = (name: keyof AccountForm) => ({
    ref: inputs[name],
    value: typed[name],
    onChangeText: (text: string) => type(name, text),
  });

  // Only tells the driver to contact support; no request is sent and the form stays as it is.
  const handleForgotPassword = () =>
    ask({
      title: 'Quên mật khẩu tài khoản Pelmor?',
      message:
        'Để đặt lại mật khẩu nhanh cho số điện thoại của bạn, hãy nhắn Zalo hoặc gọi bộ phận CSKH Pelmor, kèm số điện thoại đã đăng ký.',
      buttons: [{label: 'Đã hiểu'}],
    });

  // The keyboard leads through the form: "next" on the phone goes to the name when registering and
  // straight to the password otherwise, and "done" on the password submits.
  // submitBehavior="submit" keeps the field from blurring first, so the keyboard does not close
  // between two fields.
  return (
    <View style={styles.form}>
      <Txt kind="label" role="heading">
        {isRegistering ? 'Tạo tài khoản' : 'Đăng nhập tài khoản'}
      </Txt>
      <TextField
        {...field('phone')}
        icon={PhoneIcon}
        label="Số điện thoại (VD: 0912345678)"
        keyboardType="phone-pad"
        autoComplete="tel"
        returnKeyType="next"
        submitBehavior="submit"
        onSubmitEditing={() => inputs[isRegistering ? 'displayName' : 'password'].current?.focus()}
      />
      {isRegistering && (
        <TextField
          {...field('displayName')}
          icon={UserIcon}
          label="Tên tài xế (vd: Nguyễn Văn An)"
          autoComplete="name"
          returnKeyType="next"
          submitBehavior="submit"
          onSubmitEditing={() => inputs.password.current?.focus()}
        />
      )}
      <TextField
        {...field('password')}
        icon={LockIcon}
        label="Mật khẩu (tối thiểu 6 ký tự)"
        secureTextEntry={!showsPassword}
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete={isRegistering ? 'new-password' : 'current-password'}
        returnKeyType="done"
        onSubmitEditing={() => void handleSubmit()}
        action={{
          iconOnly: true,
          icon: showsPassword ? EyeOffIcon : EyeIcon,
          label: showsPassword ? 'Ẩn mật khẩu' : 'Hiện mật khẩu',
          onPress() {
            hapticLight();
            form.togglePassword();
          },
        }}
      />
      {!!error && <Notice tone="bad" role="alert" text={error} />}
      <View style={styles.links}>
        {!isRegistering && (
          <Button
            look="plain"
            tone="soft"
            label="Quên mật khẩu?"
            aria-label="Quên mật khẩu tài khoản Pelmor"
            disabled={isBusy}
            onPress={() => void handleForgotPassword()}
            style={styles.link}
          />
        )}
        <Button
          look="plain"
          tone="accent"
          label={isRegistering ? 'Đã có tài khoản? Đăng nhập' : 'Chưa có tài khoản? Đăng ký mới'}
          disabled={isBusy}
          onPress={form.toggleRegistering}
          style={styles.link}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  form: {gap: SPACE.md, paddingTop: SPACE.sm, paddingBottom: SPACE.sm, paddingHorizontal: SPACE.lg},
  links: {flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: SPACE.md},
  link: {marginVertical: 0},
  submit: {flex: 1},
});
