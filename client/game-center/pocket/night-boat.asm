; Night Boat: stars fall over the lake, and the boat catches them.
; 7 and 9 move, 6 or F begins. V3 boat, V4 V5 star, V6 score, V7 frames for each step of the star, V8 frames since.

        JP start
lives:  DB 3                    ; cheats name it by its place, 202
        DB 0
digits: DB 0 0 0

start:  CLS
        LD VA, 12               ; the name, two letters at a time
        LD VB, 6
        LD I, name
        LD V1, 0
title:  DRW VA, VB, 5
        LD V0, 5
        ADD I, V0
        ADD VA, 8
        ADD V1, 1
        SE V1, 5
        JP title
        CALL score
        CALL water
        LD V3, 28
        CALL boat
begin:  LD V0, K
        SNE V0, 15
        JP play
        SE V0, 6
        JP begin

play:   LD V6, 0
        LD V7, 4
        LD V8, 0
        LD V0, 3
        LD I, lives
        LD [I], V0

next:   RND V4, 60              ; a new star
        LD V5, 7
        CLS
        CALL score
        CALL hearts
        CALL water
        CALL boat
        CALL star

frame:  LD V0, DT               ; thirty times a second
        SE V0, 0
        JP frame
        LD V0, 2
        LD DT, V0
        LD V0, 7
        SKNP V0
        CALL left
        LD V0, 9
        SKNP V0
        CALL right
        ADD V8, 1
        SE V8, V7
        JP frame
        LD V8, 0
        CALL star
        ADD V5, 1
        CALL star
        SE V5, 22
        JP frame

        LD V0, V4               ; it has come down to the boat: within its ten points?
        ADD V0, 2
        SUB V0, V3
        SE VF, 1
        JP missed
        LD V1, 9
        SUB V1, V0
        SE VF, 1
        JP missed

        ADD V6, 1
        LD V0, 4
        LD ST, V0
        LD V0, 7                ; every eighth star brings faster ones
        AND V0, V6
        SE V0, 0
        JP next
        SE V7, 1
        ADD V7, 255
        JP next

missed: LD V0, 20
        LD ST, V0
        LD I, lives
        LD V0, [I]
        ADD V0, 255
        LD I, lives
        LD [I], V0
        SE V0, 0
        JP next
        JP start

left:   SNE V3, 0
        RET
        CALL boat
        ADD V3, 254
        JP boat
right:  SNE V3, 56
        RET
        CALL boat
        ADD V3, 2
        JP boat

boat:   LD I, hull
        LD VB, 25
        DRW V3, VB, 5
        RET
star:   LD I, light
        DRW V4, V5, 3
        RET

score:  LD I, digits
        LD B, V6
        LD V2, [I]
        LD VA, 1
        LD VB, 0
        LD F, V0
        DRW VA, VB, 5
        ADD VA, 5
        LD F, V1
        DRW VA, VB, 5
        ADD VA, 5
        LD F, V2
        DRW VA, VB, 5
        RET

hearts: LD I, lives             ; one light for each
        LD V0, [I]
        LD VA, 60
        LD VB, 1
        LD I, light
heart:  SNE V0, 0
        RET
        DRW VA, VB, 3
        ADD VA, 252
        ADD V0, 255
        JP heart

water:  LD VA, 0
        LD VB, 30
        LD I, waves
wave:   DRW VA, VB, 2
        ADD VA, 8
        SE VA, 64
        JP wave
        RET

hull:   DB %00010000
        DB %00011000
        DB %00011100
        DB %11111111
        DB %01111110
light:  DB %01000000
        DB %11100000
        DB %01000000
waves:  DB %11001100
        DB %00110011
name:   DB %11101110            ; NI
        DB %10100100
        DB %10100100
        DB %10100100
        DB %10101110
        DB %11101010            ; GH
        DB %10001010
        DB %10101110
        DB %10101010
        DB %11101010
        DB %11100000            ; T
        DB %01000000
        DB %01000000
        DB %01000000
        DB %01000000
        DB %11001110            ; BO
        DB %10101010
        DB %11001010
        DB %10101010
        DB %11001110
        DB %01001110            ; AT
        DB %10100100
        DB %11100100
        DB %10100100
        DB %10100100
