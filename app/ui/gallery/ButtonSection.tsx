/*
 * Draws a gallery section with headers, buttons and icon buttons in their variants, grouped under
 * the names of the components shown. The specimens get fixed props and the section holds no state,
 * so a press changes none of these props. Two of the text buttons have a press action, and it does
 * no more than wait.
 */
import { sleep } from 'app/core/async/sleep'
import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { HexagonButton } from 'app/ui/components/HexagonButton'
import { IconButton } from 'app/ui/components/IconButton'
import { ChevronRightIcon, NavBarCheckIcon, TruckIcon } from 'app/ui/components/Icons'
import { NavHeader } from 'app/ui/components/NavHeader'
import { RoundIconButton } from 'app/ui/components/RoundIconButton'
import { TextButton } from 'app/ui/components/TextButton'
import { DutyStatusButton } from 'app/ui/log/DutyStatusButton'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { Section, Specimens } from './Specimens'

/**
 * Returns the promise instead of dropping it, so that a button can tell how long its action runs.
 * The text of the stretched button names the same 2 s; change both together.
 */
const pause = () => sleep(2000)
/**
 * One element serves two buttons. React elements are immutable descriptions, and each place that
 * uses one gets its own instance.
 */
const check = <NavBarCheckIcon tintColor={Colors.goldColor} />

export function ButtonSection() {
  // Hexagon and duty status widths are multiplied by `scaleFactor`: at 1.5 they are 135 and 120,
  // while the height of 48 and the glyph sizes are passed as written. Selection is a literal on
  // each duty status button: the first and fourth are selected, the second is highlighted without
  // being selected, the third is neither, and the fifth is disabled.
  return (
    <Section title="Buttons">
      <Specimens name="NavHeader">
        <NavHeader
          left={{ color: Colors.whiteColor, text: 'CANCEL', icon: <NavBarCheckIcon /> }}
          title={{ text: 'SIGN LOG', subText: 'March 5' }}
          right={{ color: Colors.goldColor, text: 'CONFIRM', icon: <NavBarCheckIcon />, width: -1 }}
        />
      </Specimens>
      <Specimens name="Button">
        <Button text="LOG IN" onPress={pause} />
        <Button text="STRETCHED, BUSY FOR 2 s" width={0} onPress={pause} />
        <Button text="ON DUTY" subText="since 6:30 AM" notificationBadge height={48} />
        <Button text="RIGHT ICON" rightIcon={<ChevronRightIcon />} />
        <Button text="LEFT ICON" leftIcon={<TruckIcon />} bgColor={Colors.greenColor} />
        <Button text="DISABLED" disabled />
      </Specimens>
      <Specimens name="TextButton, IconButton, RoundIconButton" row>
        <TextButton text="FORGOT PASSWORD?" minWidth={0} textStyle={CommonStyles.clickableText} />
        <IconButton image={check} text="CONFIRM" />
        <IconButton image={check} text="DISABLED" disabled />
        <RoundIconButton aria-label="Truck" icon={<FontAwesomeIcon name="truck" size={12} />} />
      </Specimens>
      <Specimens name="HexagonButton" row>
        <HexagonButton
          width={90 * scaleFactor}
          bgColor={Colors.dutyStatusColors.sleeperBerth}
          text="TEXT"
        />
        <HexagonButton
          width={90 * scaleFactor}
          bgColor={Colors.dutyStatusColors.offDuty}
          bgOpacity={0.5}
          block={<FontAwesomeIcon name="bed" size={24} color={Colors.whiteColor} />}
        />
      </Specimens>
      <Specimens name="DutyStatusButton: chosen, marked, disabled" row>
        <DutyStatusButton width={80 * scaleFactor} statusType={DutyStatus.Driving} selected />
        <DutyStatusButton
          width={80 * scaleFactor}
          statusType={DutyStatus.OnDuty}
          selected={false}
          highlighted
        />
        <DutyStatusButton
          width={80 * scaleFactor}
          statusType={DutyStatus.SleeperBerth}
          selected={false}
        />
        <DutyStatusButton
          width={80 * scaleFactor}
          statusType={DutyStatus.PersonalConveyance}
          selected
        />
        <DutyStatusButton
          width={80 * scaleFactor}
          statusType={DutyStatus.YardMove}
          selected={false}
          disabled
        />
      </Specimens>
    </Section>
  )
}
